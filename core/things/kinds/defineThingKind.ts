import type { z } from 'zod'

export type KindWording = {
  /** In a sentence: "a book". */
  one: string
  /** Over a list: "Books". */
  many: string
  /** Beside a single one: "Book". */
  label: string
}

/** A chip above a list of things. */
export type StateFilter<State extends string = string> = {
  key: string
  label: string
  /** The states it covers; null stands for no state. */
  match: readonly (State | null)[]
}

export type ThingKindDefinition<State extends string = string> = {
  wording: KindWording
  /** Each with the words that take it back in a menu, or null where a menu can't. */
  states: Readonly<Record<State, string | null>>
  /** The state that one tap in a menu leads to. */
  mark?: { label: string; state: NoInfer<State> }
  /** Further states that a menu offers, because nothing else sets them. */
  offered?: readonly NoInfer<State>[]
  /** The state that comes of opening its page. */
  opened?: NoInfer<State>
  filters: readonly StateFilter<NoInfer<State>>[]
  /** The attribute with the address of the picture by which one knows it: a cover, a poster, a photo. */
  picture: string | null
  /** The attribute with the address of its own page on the internet. */
  page: string | null
  /** Open: what another version of the app keeps here has to survive a change made by this one. */
  attributes: z.ZodType<Record<string, unknown>>
}

/** Has the compiler check that a kind is complete and names no state that it doesn't have. */
export function defineThingKind<State extends string, Attributes extends z.ZodObject>(
  kind: ThingKindDefinition<State> & {
    attributes: Attributes
    picture: keyof Attributes['shape'] | null
    page: keyof Attributes['shape'] | null
  },
) {
  return kind
}
