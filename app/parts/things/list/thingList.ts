import type { ListedKind } from '@fendles/app/base/frame/navigation/openThingList'
import type { ComponentType } from 'react'
import type { ListTable } from '../../lists/listTable'
import type { TileSize } from '../../lists/TileRow'
import { shelfNouns } from '../shelfNouns'
import { nameInList } from './nameInList'
import { added, fendle, type ThingField } from './thingFields'
import type { ThingInList, ThingInListProps } from './thingInList'

type Own = {
  /** Each is a tile with a picture. */
  tiles?: TileSize
  Thing: ComponentType<ThingInListProps>
  /** Heads the empty list in place of "No books yet". */
  nothingYet?: string
  /** How things come into the list, for somebody who has none yet. */
  comesFrom: string
}

/** The list of a kind, with all in which it differs from others. */
export type ThingList = Own & { kind: ListedKind; table: ListTable<ThingInList> }

type Definition = Own & {
  /** What sorts and filters the list, besides fendle, name and the time of saving. */
  fields: readonly ThingField[]
  /** A field of its own by which the list is sorted at first. */
  sortedBy?: string
}

/** Called once for each kind: with another table, the whole list would be arranged anew. */
export function thingList(
  kind: ListedKind,
  { fields, sortedBy = added.id, ...own }: Definition,
): ThingList {
  const name: ThingField = {
    id: 'name',
    kind: 'name',
    label: 'Name',
    sort: 'Title',
    valueOf: (thing) => nameInList(thing, kind),
  }
  return {
    ...own,
    kind,
    table: {
      name: `things:${kind}`,
      noun: shelfNouns[kind],
      fields: [added, name, ...fields, fendle],
      sortedBy,
      groups: ['state', 'fendle'],
    },
  }
}
