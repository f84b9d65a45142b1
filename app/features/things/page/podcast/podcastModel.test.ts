import { MOMENT, testPage, testThing } from '@fendles/app/parts/things/testThing'
import { expect, test } from 'vitest'
import { podcastModel } from './podcastModel'

test.each<[string, object, object, object]>([
  [
    'an episode with all details',
    {
      showName: ' Night Radio ',
      episodeNumber: 12,
      durationMinutes: 95,
      publishedAt: '2026-02-03',
    },
    { state: 'listened', stateAt: '2026-03-01T08:00:00Z' },
    {
      show: 'Night Radio',
      facts: {
        tiles: [
          { label: 'Episode', value: '12' },
          { label: 'Length', value: '1h 35m' },
        ],
        overflow: ['3 Feb'],
      },
      state: 'Listened',
      since: ' · 1 Mar',
    },
  ],
  [
    'an episode without details',
    {},
    {},
    { show: null, facts: { tiles: [], overflow: [] }, state: 'To listen', since: null },
  ],
])('describes %s', (_, attributes, given, model) => {
  const page = testPage(testThing('podcast', { ...attributes }, given))
  expect(podcastModel(page, MOMENT)).toMatchObject(model)
})
