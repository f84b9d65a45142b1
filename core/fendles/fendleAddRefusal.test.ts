import { expect, test } from 'vitest'
import { fendleAddRefusalSentence } from './fendleAddRefusal'

const trips = { fendleName: 'Trips', ownerName: null }

test.each([
  [
    'Not added to Trips. You can only read it. The note is in your library.',
    { code: 'fendle_read_only' },
  ],
  [
    'Not added to Trips. You can only read it.',
    { code: 'fendle_read_only', noteIsInLibrary: false },
  ],
  [
    'Not moved into Trips. Sharing is paused for now.',
    { code: 'fendle_read_only', about: 'fendle' },
  ],
  [
    'Not added to Trips. The owner deleted the fendle. The note is in your library.',
    { code: 'fendle_access_ended', about: 'new-fendle', how: 'deleted' },
  ],
  [
    'Not added to Trips. Ada stopped sharing it.',
    { code: 'fendle_access_ended', ownerName: ' Ada ', noteIsInLibrary: false },
  ],
  [
    'Update Fendles to make a fendle in a shared fendle.',
    { code: 'fendle_needs_update', about: 'new-fendle' },
  ],
] as const)('says “%s”', (sentence, refusal) => {
  expect(fendleAddRefusalSentence({ ...trips, ...refusal })).toBe(sentence)
})
