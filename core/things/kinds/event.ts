import { z } from 'zod'
import { text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const event = defineThingKind({
  wording: { one: 'an event', many: 'Events', label: 'Event' },
  removalTextByState: { attended: 'Not attended', cancelled: 'Not cancelled' },
  filters: [
    { key: 'upcoming', label: 'Upcoming', match: [null] },
    { key: 'attended', label: 'Attended', match: ['attended'] },
  ],
  picture: null,
  page: null,
  attributes: z.looseObject({
    kind: z.literal('event'),
    ticketRef: text,
    venueName: text,
    link: text,
    attendees: z.array(z.unknown()).optional(),
  }),
})
