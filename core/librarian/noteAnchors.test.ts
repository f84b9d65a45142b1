import { expect, test } from 'vitest'
import { noteAnchors } from './noteAnchors'

test.each([
  ['two sentences', 'Turn it. Über Nacht.', ['p0s0 Turn it.', 'p0s1 Über Nacht.']],
  [
    'an abbreviation and an initial',
    'Ask Dr. Lund or J. Berg. They know.',
    ['p0s0 Ask Dr. Lund or J. Berg.', 'p0s1 They know.'],
  ],
  [
    'a decimal number, which is split in two',
    'It costs 3.5 dollars',
    ['p0s0 It costs 3.', 'p0s1 5 dollars'],
  ],
  ['a question mark before a lowercase letter', 'Why? nobody knows', ['p0s0 Why? nobody knows']],
  [
    'a picture and addresses',
    '![](fendles://a!.B) [Is it? Yes.](https://a.test/2.5_(a).B) See https://a.test/?Any. Then go',
    [
      'p0s0 ![](fendles://a!.B) [Is it? Yes.](https://a.test/2.5_(a).B) See https://a.test/?Any.',
      'p0s1 Then go',
    ],
  ],
  [
    'quotes and empty lines',
    ' “Older than the fence.” He smiled. \n \nThen we left',
    ['p0s0 “Older than the fence.”', 'p0s1 He smiled.', 'p2s0 Then we left'],
  ],
])('finds the sentences of a note with %s', (_what, text, sentences) => {
  const anchors = noteAnchors(text)
  expect(anchors.map(({ anchorId, anchorText }) => `${anchorId} ${anchorText}`)).toEqual(sentences)
  for (const { anchorStart, anchorEnd, anchorText } of anchors) {
    expect(text.slice(anchorStart, anchorEnd)).toBe(anchorText)
  }
})

test('limits the number of sentences in a long note', () => {
  expect(noteAnchors('A line.\n'.repeat(300))).toHaveLength(200)
})
