import type { Moment } from '../../base/dates/useMoment'
import { type NoteOrigin, noteOrigin } from './noteOrigin'
import { dayToken } from './thingDates'
import type { ThingOnPage } from './useThing'

/** What the pages of all things tell of how they were saved. */
export type ThingBase = {
  /** "Saved from", or "Why saved" where the person wrote of it. */
  quoteLabel: string | null
  /** The words of the note that it was saved with. */
  quote: string | null
  /** That note. */
  origin: NoteOrigin | null
  /** The other notes that it is on. */
  others: NoteOrigin[]
  /** "Saved 5 Mar" */
  savedLine: string | null
}

const QUOTE_LABELS = { save: 'Saved from', person: 'Why saved' }

export function thingBase({ thing, notes, saving }: ThingOnPage, moment: Moment): ThingBase {
  const others = notes.filter(({ noteId }) => noteId !== saving?.note.noteId)
  return {
    quoteLabel: saving && QUOTE_LABELS[saving.by],
    quote: saving?.quote ?? null,
    origin: saving && noteOrigin(saving.note, moment),
    others: others.map((note) => noteOrigin(note, moment)),
    savedLine: savedLine(thing.createdAt, moment),
  }
}

export function savedLine(time: string, moment: Moment): string | null {
  const day = dayToken(time, moment)
  return day && `Saved ${day}`
}
