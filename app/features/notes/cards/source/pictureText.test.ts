import { expect, test } from 'vitest'
import { foldTexts, pictureTexts } from './pictureText'

const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1)
const list = (count: number) =>
  numbers(count)
    .map((n) => `- item ${n}`)
    .join('\n')
const paragraphs = (count: number) =>
  numbers(count)
    .map((n) => `Line ${n}`)
    .join('\n\n')

function inPicture(mediaIndex: number, markdown: string) {
  return { mediaIndex, markdown }
}

test.each([
  ['shows a short list', `# Shopping\n\n${list(5)}`, 6, null],
  ['folds a long list', `# Shopping\n\n${list(7)}\n\nThe end`, 6, 'Show all 7'],
  ['shows a few lines', paragraphs(5), 5, null],
  ['folds many lines', paragraphs(7), 5, 'Show all'],
])('%s read from a picture', (_, markdown, lineCount, showAllLabel) => {
  const folded = foldTexts(pictureTexts([inPicture(0, markdown)], []))
  expect(folded.shown.flatMap(({ lines }) => lines)).toHaveLength(lineCount)
  expect(folded.showAllLabel).toBe(showAllLabel)
})

test('folds a list that continues in another picture', () => {
  const pictures = pictureTexts([inPicture(0, list(2)), inPicture(1, list(4))], [])
  expect(foldTexts(pictures).shown.map(({ lines }) => lines.length)).toEqual([2, 3])
})

test('says which picture a text is from if several have text', () => {
  const words = [inPicture(3, 'Two'), inPicture(1, '  '), inPicture(0, 'One')]
  const pictures = pictureTexts(words, [])
  expect(pictures.map(({ counter }) => counter)).toEqual(['1/4', '4/4'])
  expect(pictureTexts([inPicture(3, 'Hello')], [])).toMatchObject([{ counter: null }])

  // A video and its poster share a number.
  const media = (['video', 'poster', 'image', 'image'] as const).map(
    (type, index) => ({ id: `${index}`, type, url: '/kept', status: 'stored' }) as const,
  )
  const both = pictureTexts([inPicture(2, 'One'), inPicture(3, 'Two')], media)
  expect(both.map(({ counter }) => counter)).toEqual(['2/3', '3/3'])
})
