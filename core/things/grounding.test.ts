import { expect, test } from 'vitest'
import { placeIsGrounded, thingIsGrounded } from './grounding'

const texts = {
  noteText: 'Romeo, at last',
  attachmentTexts: ['Romeo in Paris'],
  transcriptTexts: ['We saw Oslo.'],
}

test.each([
  ['Rome', true, 'in_note'],
  ['paris', true, 'in_attachment'],
  ['Oslo', true, 'in_transcript'],
  ['Par', false, 'surface_not_in_note'],
  ['?!', false, 'surface_not_in_note'],
  ['  ', false, 'no_surface_text'],
  [undefined, false, 'no_surface_text'],
])('the place %j is mentioned: %s (%s)', (surfaceText, grounded, reason) => {
  expect(placeIsGrounded({ ...texts, surfaceText })).toEqual({ grounded, reason })
})

test('doesn’t count a transcript as proof that a note mentions a thing', () => {
  expect(thingIsGrounded({ ...texts, surfaceText: 'Oslo' }).grounded).toBe(false)
})
