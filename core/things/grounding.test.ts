import { expect, test } from 'vitest'
import { placeIsGrounded, thingIsGrounded } from './grounding'

const texts = {
  noteText: 'Romeo, at last',
  attachmentTexts: ['Romeo in Paris'],
  transcriptTexts: ['We saw Oslo.'],
}

test.each([
  ['the text of a note, even inside a longer word', 'Rome', 'in_note'],
  ['an attachment', 'paris', 'in_attachment'],
  ['a transcript', 'Oslo', 'in_transcript'],
])('finds a place in %s', (_where, surfaceText, reason) => {
  expect(placeIsGrounded({ ...texts, surfaceText })).toEqual({ grounded: true, reason })
})

test.each([
  // In an attachment, only whole words count.
  ['Par', 'surface_not_in_note'],
  ['?!', 'surface_not_in_note'],
  ['  ', 'no_surface_text'],
  [undefined, 'no_surface_text'],
])('doesn’t find the place %j in the texts of a note', (surfaceText, reason) => {
  expect(placeIsGrounded({ ...texts, surfaceText })).toEqual({ grounded: false, reason })
})

test('doesn’t count a transcript as proof that a note mentions a thing', () => {
  expect(thingIsGrounded({ ...texts, surfaceText: 'Oslo' }).grounded).toBe(false)
})
