import type { NoteOfThing } from '@fendles/client/reads/things/notesOfThing'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { combineReads } from '../../base/library/combineReads'
import type { ReadResult } from '../../base/library/useRead'
import { useThing } from '../things/useThing'

export type EventDetails = {
  notes: readonly NoteOfThing[]
  ticketRef: string | null
  venueName: string | null
  link: string | null
  sourceUrls: readonly string[]
  attendees: readonly unknown[]
}

export function useEventDetails({
  id,
  repeat,
}: Pick<CalendarEvent, 'id' | 'repeat'>): ReadResult<EventDetails> {
  const event = useThing(id)
  const series = useThing(repeat?.seriesId ?? id)
  return { data: eventDetails(event.data, series.data), ...combineReads(event, series) }
}

function eventDetails(event: ThingOnPage | null, series: ThingOnPage | null): EventDetails {
  const pages = [event, series].flatMap((page) => page ?? [])
  const byId = new Map(pages.flatMap(({ notes }) => notes).map((note) => [note.noteId, note]))
  const notes = [...byId.values()]
  const attributes = { ...series?.thing.attributes, ...event?.thing.attributes }
  const { ticketRef, venueName, link, attendees } = parseThingAttributes('event', attributes)
  const sources = notes.flatMap(({ sourceUrl }) => filledText(sourceUrl) ?? [])
  return {
    notes,
    ticketRef: filledText(ticketRef),
    venueName: filledText(venueName),
    link: filledText(link),
    sourceUrls: [...new Set(sources)],
    attendees: attendees ?? [],
  }
}

function filledText(text: string | null | undefined): string | null {
  return text?.trim() || null
}
