import { v7 } from 'uuid'
import { z } from 'zod'

declare const kind: unique symbol

/** The id of one kind of row, as a branded string: a `NoteId` can't be used where a `FendleId` is expected. */
type IdOf<Kind extends string> = string & { readonly [kind]: { readonly [Name in Kind]: true } }

export type NoteId = IdOf<'note'>
/** The id of a task, event, recipe or any other thing. */
export type ThingId = IdOf<'thing'>
export type FendleId = IdOf<'fendle'>
/** The id of a person's library. */
export type AccountId = IdOf<'account'>
/** Identifies a person when they sign in. Sharing uses the id of their library instead. */
export type PersonId = IdOf<'person'>

/** Can be used as any of the types above. */
export type FreeId = NoteId & ThingId & FendleId & AccountId & PersonId

/** Ids begin with the time, so ids created later on the same device sort after earlier ones. */
export function newId(): FreeId {
  return idFrom(v7())
}

/** Turns outside text that is known to be an id, such as part of a URL, into a typed id. */
export function idFrom(text: string): FreeId
export function idFrom<Id extends string>(text: string): Id
export function idFrom(text: string): string {
  return text
}

export const idSchema = z.guid()

export const noteIdSchema = schemaOf<NoteId>()
export const thingIdSchema = schemaOf<ThingId>()
export const fendleIdSchema = schemaOf<FendleId>()
export const accountIdSchema = schemaOf<AccountId>()

function schemaOf<Id extends string>(): z.ZodType<Id, Id> {
  return idSchema as z.ZodType<string, string> as z.ZodType<Id, Id>
}
