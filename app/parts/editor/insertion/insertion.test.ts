import { applyTextEdits } from '@fendles/core/text-merge/textEdits'
import { expect, test } from 'vitest'
import { insertNoteBlocks } from './insertNoteBlocks'
import { insertNoteFiles, type SavedFile } from './noteFiles'

const PICTURE = '![](fendles://attachment/p)'
const picture: SavedFile = { id: 'p', kind: 'image' }

/** "^" marks the caret. */
const withPictureAt = (marked: string) => {
  const body = marked.replace('^', '')
  const insertion = insertNoteFiles(body, marked.indexOf('^'), [picture])
  expect(applyTextEdits(body, [insertion])).toBe(insertion.body)
  return insertion.body
}

test.each([
  ['in an empty note', '^', `${PICTURE}\n`],
  ['at the end of the text', 'Milk^', `Milk\n${PICTURE}\n`],
  ['in the middle of a line', 'Oat ^milk', `Oat\n${PICTURE}\nmilk`],
  ['at the end of a word', 'Oat^ milk', `Oat\n${PICTURE}\nmilk`],
  ['in bold words', 'a **b^c** d', `a **b**\n${PICTURE}\n**c** d`],
  ['at the start of a heading', '# ^Title', `${PICTURE}\n\n# Title`],
  ['in the middle of a heading', '# Ti^tle', `# Title\n${PICTURE}\n`],
  ['in a list, which keeps its markers', '* on^e\n* two', `* one\n* two\n\n${PICTURE}\n`],
  [
    'in a table',
    '| a | b |\n| - | - |\n| c^ | d |',
    `| a | b |\n| - | - |\n| c | d |\n\n${PICTURE}\n`,
  ],
])('inserts a picture when the caret is %s', (_, marked, body) => {
  expect(withPictureAt(marked)).toBe(body)
})

test('never splits an emoji', () => {
  const { body } = insertNoteFiles('a👋b', 2, [picture])
  expect(body).toBe(`a👋\n${PICTURE}\nb`)
})

test('inserts other files as links on separate lines', () => {
  const files: SavedFile[] = [
    { id: 'a/1', kind: 'file', caption: 'Bill' },
    { id: 'b', kind: 'file' },
  ]
  expect(insertNoteFiles('', 0, files).body).toBe(
    '[Bill](fendles://attachment/a%2F1)\n[File](fendles://attachment/b)\n',
  )
})

test('refuses files without an id and positions outside the text', () => {
  expect(() => insertNoteFiles('', 0, [{ ...picture, id: '' }])).toThrow('A file has no saved id.')
  for (const at of [-1, 0.5, 3, Number.NaN]) {
    expect(() => insertNoteFiles('ab', at, [picture])).toThrow('no longer available')
  }
})

test('changes nothing if there are no blocks to insert', () => {
  expect(insertNoteBlocks('ab', 1, [])).toEqual({ body: 'ab', from: 2, to: 2, insert: '' })
})
