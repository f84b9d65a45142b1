import type { ListedKind } from '@fendles/app/base/frame/navigation/openThingList'
import type { ComponentType } from 'react'
import type { ListTable } from '../../lists/listTable'
import type { TileSize } from '../../lists/TileRow'
import { shelfNouns } from '../shelfNouns'
import { nameInList } from './nameInList'
import { added, fendle, type ThingField } from './thingFields'
import type { ThingInList, ThingInListProps } from './thingInList'

type Appearance = {
  tiles?: TileSize
  Thing: ComponentType<ThingInListProps>
  /** The title of the empty list. Defaults to a title like "No books yet". */
  nothingYet?: string
  /** Explains how things get into the list. */
  comesFrom: string
}

export type ThingList = Appearance & { kind: ListedKind; table: ListTable<ThingInList> }

type Definition = Appearance & {
  fields: readonly ThingField[]
  sortedBy?: string
}

/** Call this once for each kind, not while rendering: with each new table, the whole list is sorted again. */
export function thingList(
  kind: ListedKind,
  { fields, sortedBy = added.id, ...appearance }: Definition,
): ThingList {
  const name: ThingField = {
    id: 'name',
    kind: 'name',
    label: 'Name',
    sort: 'Title',
    valueOf: (thing) => nameInList(thing, kind),
  }
  return {
    ...appearance,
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
