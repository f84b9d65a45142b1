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
    'tickets on the page it was saved from are told once',
    { ticketRef: hall, sourceUrls: [hall, 'https://other.example'] },
    { tickets: { url: hall, label: 'hall.example' }, bookingCode: null, source: null },
  ],
  [
    'a code is no address',
    { ticketRef: 'AB12CD', sourceUrls: ['file:///x', hall] },
    { tickets: null, bookingCode: 'AB12CD', source: { url: hall, label: 'hall.example' } },
  ],
  [
    'a site is called by its own name, not by one that it borrows',
    { ticketRef: 'https://bank.example@thief.example/pay' },
    { tickets: { label: 'thief.example' } },
  ],
  [
    'a link is short, and its letters stay',
    { link: 'HTTPS://WWW.Meet.example/Room//' },
    { link: { url: 'HTTPS://WWW.Meet.example/Room//', label: 'Meet.example/Room' } },
  ],
  [
    'an address that would act as an app can only be read',
    { link: 'fendles://note/delete', ticketRef: 'javascript:alert(1)' },
    { link: { url: null, label: 'fendles://note/delete' }, tickets: null },
  ],
])('shown below an event: %s', (_what, details, shown) => {
  expect(eventExtras({ ...nothing, ...details })).toMatchObject(shown)
})

test('shows a reply for each guest, whatever the calendar contains', () => {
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
