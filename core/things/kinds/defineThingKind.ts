import type { z } from 'zod'

export type KindWording = {
  /** "a book" */
  one: string
  /** "Books" */
  many: string
  /** "Book" */
  label: string
}

/** A filter chip above a list of things. */
export type StateFilter<State extends string = string> = {
  key: string
  label: string
  /** Null matches things without a state. */
  match: readonly (State | null)[]
}

export type ThingKindDefinition<State extends string = string> = {
  wording: KindWording
  /** Each state with the menu text that removes it. Null if the menu can't remove it. */
  removalTextByState: Readonly<Record<State, string | null>>
  /** A menu row and the state it sets: "Mark read" sets `read`. */
  mark?: { label: string; state: NoInfer<State> }
  /** States that have no button on the thing's page, so the menu offers them. */
  offered?: readonly NoInfer<State>[]
  /** The state that a thing gets when the person opens its web page. */
  opened?: NoInfer<State>
  filters: readonly StateFilter<NoInfer<State>>[]
  /** The attribute with the picture's address. */
  picture: string | null
  /** The attribute with the web page's address. */
  page: string | null
  /** Loose, because unknown attributes from another version of the app must survive a change. */
  attributes: z.ZodType<Record<string, unknown>>
}

/** Lets the compiler check that a kind is complete and uses only its own states. */
export function defineThingKind<State extends string, Attributes extends z.ZodObject>(
  kind: ThingKindDefinition<State> & {
    attributes: Attributes
    picture: keyof Attributes['shape'] | null
    page: keyof Attributes['shape'] | null
  },
) {
  return kind
}
