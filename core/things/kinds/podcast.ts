import { z } from 'zod'
import { number, text } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const podcast = defineThingKind({
  wording: { one: 'a podcast', many: 'Podcasts', label: 'Podcast' },
  removalTextByState: { listening: 'Not listening', listened: 'Not listened' },
  offered: ['listening'],
  filters: [
    { key: 'to_listen', label: 'To listen', match: [null] },
    { key: 'listening', label: 'Listening', match: ['listening'] },
    { key: 'listened', label: 'Listened', match: ['listened'] },
  ],
  picture: null,
  page: 'audioUrl',
  attributes: z.looseObject({
    kind: z.literal('podcast'),
    subtype: text,
    showName: text,
    episodeNumber: number,
    durationMinutes: number,
    publishedAt: text,
    audioUrl: text,
  }),
})
