import { openerFor } from '@fendles/app/base/links/linkOpener'
import type { EventDetails } from '@fendles/app/parts/events/eventDetails'
import { shortAddress } from '@fendles/core/links/shortAddress'
import { parseWebAddress, urlHost } from '@fendles/core/links/webAddress'
import { z } from 'zod'

/** `url` is null if the link can't be opened. */
export type LinkOfEvent = { url: string | null; label: string }

export type Guest = { name: string; isYou: boolean; answer: string }

export type EventExtras = {
  tickets: LinkOfEvent | null
  bookingCode: string | null
  /** The first page that the event was saved from. Null if `tickets` leads to the same page. */
  source: LinkOfEvent | null
  link: LinkOfEvent | null
  guests: Guest[]
}

export function eventExtras(details: EventDetails): EventExtras {
  const { ticketRef, sourceUrls, link, attendees } = details
  const tickets = siteLink(ticketRef)
  const source = sourceUrls.find((url) => siteLink(url) !== null) ?? null
  return {
    tickets,
    bookingCode: ticketRef !== null && !isWebAddress(ticketRef) ? ticketRef : null,
    source: source === ticketRef ? null : siteLink(source),
    link: link === null ? null : { url: openerFor(link) && link, label: shortAddress(link) },
    guests: attendees.flatMap((attendee) => guestOf(attendee) ?? []),
  }
}

/** The label is the site that really opens: "evil.com" for "https://bank.com@evil.com". */
function siteLink(url: string | null): LinkOfEvent | null {
  const host = url === null ? null : urlHost(parseWebAddress(url)?.origin)
  return host ? { url, label: host } : null
}

const isWebAddress = (text: string) => /^https?:\/\//i.test(text)

const ANSWERS = {
  accepted: 'Going',
  declined: 'Not going',
  maybe: 'Maybe',
  unanswered: 'No answer',
} as const

const guestSchema = z.object({
  name: z.string().trim().min(1),
  isSelf: z.boolean().catch(false),
  answer: z.enum(['accepted', 'declined', 'maybe', 'unanswered']).catch('unanswered'),
})

function guestOf(attendee: unknown): Guest | null {
  const guest = guestSchema.safeParse(attendee).data
  return guest ? { name: guest.name, isYou: guest.isSelf, answer: ANSWERS[guest.answer] } : null
}
