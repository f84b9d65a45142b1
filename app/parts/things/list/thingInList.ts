import type { Moment } from '@fendles/app/base/dates/useMoment'
import type { ListedThing } from '@fendles/client/reads/thingLists'

export type ThingInList = ListedThing & {
  /** An event without another date to come. */
  isOver?: true
  /** What a recipe is made of, once somebody searches the list. */
  ingredients?: readonly string[]
}

/** What the words of a row depend on besides the thing. */
export type Around = {
  moment: Moment
  /** The field that sorts the list, since a row says why it stands where it does. */
  sortedBy: string
}

export type ThingInListProps = Around & {
  thing: ThingInList
  /** Of the fendle that it is on; null in a list that shows a single one. */
  colour: string | null
  onPress(): void
}
