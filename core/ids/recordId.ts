import { v7 } from 'uuid'
import { z } from 'zod'

declare const kind: unique symbol

/** A text that names one row of one kind: the id of a note can't stand where a fendle's belongs. */
type IdOf<Kind extends string> = string & { readonly [kind]: { readonly [Name in Kind]: true } }

export type NoteId = IdOf<'note'>
/** Of a task, an event, a recipe and everything else that is no note. */
export type ThingId = IdOf<'thing'>
export type FendleId = IdOf<'fendle'>
/** Of the library that belongs to a person: every row names it as its owner. */
export type AccountId = IdOf<'account'>
/** Of the person as those who sign them in know them, never the id of their library. */
export type PersonId = IdOf<'person'>

/** As long as nothing has an id, anything can. */
export type FreeId = NoteId & ThingId & FendleId & AccountId & PersonId

/** Time leads the id, so ids made later on one device sort after earlier ones. */
export function newId(): FreeId {
  return idFrom(v7())
}

/** For a text that is known to be an id, where it comes in: in an address, or as part of a name. */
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
