import type { Moment } from '@fendles/app/base/dates/useMoment'
import type { ListedThing } from '@fendles/client/reads/things/thingLists'

export type ThingInList = ListedThing & {
  /** An event that has ended. A repeating event has ended after its last occurrence. */
  isOver?: true
  /** The ingredients of a recipe, loaded when somebody searches the list. */
  ingredients?: readonly string[]
}

export type ThingRowContext = {
  moment: Moment
  /** The field by which the list is sorted. Some rows show its value. */
  sortedBy: string
}

export type ThingInListProps = ThingRowContext & {
  thing: ThingInList
  title: string
  /** The colour of the thing's fendle. Always null if the list shows only one fendle. */
  colour: string | null
  onPress(): void
}
