import type { EventDetails } from '@fendles/app/parts/events/eventDetails'
import { expect, test } from 'vitest'
import { eventExtras } from './eventExtras'

const nothing: EventDetails = {
  notes: [],
  ticketRef: null,
  venueName: null,
  link: null,
  sourceUrls: [],
  attendees: [],
}
const hall = 'https://www.hall.example/concert'

test.each<[string, Partial<EventDetails>, object]>([
  [
    'the ticket page only once, even if it is also the first page that the event was saved from',
    { ticketRef: hall, sourceUrls: [hall, 'https://other.example'] },
    { tickets: { url: hall, label: 'hall.example' }, bookingCode: null, source: null },
  ],
  [
    'a ticket reference that isn’t an address as a booking code',
    { ticketRef: 'AB12CD', sourceUrls: ['file:///x', hall] },
    { tickets: null, bookingCode: 'AB12CD', source: { url: hall, label: 'hall.example' } },
  ],
  [
    'the site that really opens, not the one that the address pretends to be',
    { ticketRef: 'https://bank.example@thief.example/pay' },
    { tickets: { label: 'thief.example' } },
  ],
  [
    'a link in its original capitals, but without “https://www.”',
    { link: 'HTTPS://WWW.Meet.example/Room//' },
    { link: { url: 'HTTPS://WWW.Meet.example/Room//', label: 'Meet.example/Room' } },
  ],
  [
    'an unsafe address as text that can’t be opened',
    { link: 'fendles://note/delete', ticketRef: 'javascript:alert(1)' },
    { link: { url: null, label: 'fendles://note/delete' }, tickets: null },
  ],
])('shows %s', (_what, details, shown) => {
  expect(eventExtras({ ...nothing, ...details })).toMatchObject(shown)
})

test('shows a reply for each guest with a name, and ignores invalid entries', () => {
  const attendees = [
    { name: 'Nora', isSelf: true, answer: 'accepted' },
    { name: 'Elias', isSelf: false, answer: 'delegated' },
    { name: ' ' },
    'Ana',
  ]
  expect(eventExtras({ ...nothing, attendees }).guests).toEqual([
    { name: 'Nora', isYou: true, answer: 'Going' },
    { name: 'Elias', isYou: false, answer: 'No answer' },
  ])
})
