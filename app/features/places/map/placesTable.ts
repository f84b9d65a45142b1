import type { ListField, ListTable } from '@fendles/app/parts/lists/listTable'
import { PLACE_GROUP_LABELS, placeGroupOf } from '@fendles/core/places/placeTypes'
import { thingKinds } from '@fendles/core/things/thingKinds'
import type { MapEntry } from './mapEntry'

export const FENDLE = 'fendle'

/**
 * Notes have neither a status nor a type. Without this value, the filters would list them under "No status" and "No
 * type".
 */
const NOTE_VALUES = ['note']

const fields: ListField<MapEntry>[] = [
  {
    id: FENDLE,
    kind: 'fendles',
    label: 'Fendle',
    inBand: true,
    valuesOf: ({ fendles }) => fendles,
  },
  {
    id: 'state',
    kind: 'options',
    label: 'Status',
    inBand: true,
    options: thingKinds.place.filters.map(({ key: id, label }) => ({ id, label })),
    valuesOf: (entry) =>
      entry.kind === 'place'
        ? thingKinds.place.filters
            .filter(({ match }) => match.some((state) => state === entry.state))
            .map(({ key }) => key)
        : NOTE_VALUES,
  },
  {
    id: 'type',
    kind: 'options',
    label: 'Type',
    inBand: true,
    options: [
      ...Object.entries(PLACE_GROUP_LABELS).map(([id, label]) => ({ id, label })),
      { id: 'note', label: 'Notes' },
    ],
    valuesOf: (entry) => (entry.kind === 'place' ? [placeGroupOf(entry.subtype)] : NOTE_VALUES),
  },
  { id: 'name', kind: 'name', label: 'Name', sort: 'Name', valueOf: ({ name }) => name.trim() },
  {
    id: 'added',
    kind: 'time',
    label: 'Added',
    sort: 'Recently added',
    valueOf: ({ createdAt }) => createdAt,
  },
]

const nearest: ListField<MapEntry> = {
  id: 'distance',
  kind: 'number',
  label: 'Distance',
  sort: 'Nearest',
  valueOf: ({ distance }) => distance,
}

const byName: ListTable<MapEntry> = {
  name: 'places',
  noun: 'place',
  fields,
  sortedBy: 'name',
  groups: [FENDLE],
  last: {
    heading: (places) => `Not on the map · ${places}`,
    holds: ({ at }) => at === null,
  },
}

const byDistance: ListTable<MapEntry> = {
  ...byName,
  fields: [nearest, ...fields],
  sortedBy: nearest.id,
}

export function placesTable(knowsPosition: boolean): ListTable<MapEntry> {
  return knowsPosition ? byDistance : byName
}
