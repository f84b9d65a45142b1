import { expect, test } from 'vitest'
import { placeIsGrounded, thingIsGrounded } from './grounding'

const texts = {
  noteText: 'Romeo, at last',
  attachmentTexts: ['Romeo in Paris'],
  transcriptTexts: ['We saw Oslo.'],
}

test.each([
  ['Rome', { grounded: true, reason: 'in_note' }],
  ['paris', { grounded: true, reason: 'in_attachment' }],
  ['Oslo', { grounded: true, reason: 'in_transcript' }],
  ['Par', { grounded: false, reason: 'surface_not_in_note' }],
  ['?!', { grounded: false, reason: 'surface_not_in_note' }],
  ['  ', { grounded: false, reason: 'no_surface_text' }],
  [undefined, { grounded: false, reason: 'no_surface_text' }],
])('checks whether the place %j is mentioned', (surfaceText, verdict) => {
  expect(placeIsGrounded({ ...texts, surfaceText })).toEqual(verdict)
})

test('doesn’t count a transcript as proof that a note mentions a thing', () => {
  expect(thingIsGrounded({ ...texts, surfaceText: 'Oslo' }).grounded).toBe(false)
})
