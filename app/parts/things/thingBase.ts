import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import type { Moment } from '../../base/dates/useMoment'
import { type NoteOrigin, noteOrigin } from './noteOrigin'
import { savingQuote } from './savingQuote'
import { dayToken } from './thingDates'

/** Information about how a thing was saved, as shown on its page. */
export type ThingBase = {
  /** "Saved from", or "Why saved" if the person linked the note to the thing themselves. */
  quoteLabel: string | null
  quote: string | null
  /** The note that the thing was saved with. */
  origin: NoteOrigin | null
  others: NoteOrigin[]
  /** "Saved 5 Mar" */
  savedLine: string | null
}

export function thingBase({ thing, notes, saving }: ThingOnPage, moment: Moment): ThingBase {
  const savedWith = notes.find(({ noteId }) => noteId === saving?.noteId)
  const others = notes.filter((note) => note !== savedWith)
  return {
    quoteLabel: savedWith ? (savedWith.linkedBy === 'user' ? 'Why saved' : 'Saved from') : null,
    quote: saving && savingQuote(saving, thing.name),
    origin: savedWith ? noteOrigin(savedWith, moment) : null,
    others: others.map((note) => noteOrigin(note, moment)),
    savedLine: savedLine(thing.createdAt, moment),
  }
}

export function savedLine(time: string, moment: Moment): string | null {
  const day = dayToken(time, moment)
  return day && `Saved ${day}`
}
