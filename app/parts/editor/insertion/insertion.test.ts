import { applyTextEdits } from '@fendles/core/text-merge/textEdits'
import { describe, expect, test } from 'vitest'
import { insertNoteBlocks } from './insertNoteBlocks'
import { insertNoteFiles, insertNoteFragment, type SavedFile } from './noteFiles'
import { renderPastedNoteFragment } from './renderPastedNoteFragment'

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
    expect(() => insertNoteFragment('ab', at, 'c')).toThrow('no longer available')
  }
})

test('changes nothing if there are no blocks to insert', () => {
  expect(insertNoteBlocks('ab', 1, [])).toEqual({ body: 'ab', from: 2, to: 2, insert: '' })
})

describe('a pasted fragment', () => {
  const at = (markdown: string, word: string, fileIndex = 0) => ({
    from: markdown.indexOf(word),
    to: markdown.indexOf(word) + word.length,
    fileIndex,
    fallback: `The ${word}`,
  })

  test('replaces placeholders with pictures, or with descriptions of missing ones, and adds other files at the end', () => {
    const markdown = '- See **dog** here\n\nand cat2'
    const images = [at(markdown, 'cat2', 1), at(markdown, 'dog')]
    const files: SavedFile[] = [
      { ...picture, sourceIndex: 1 },
      { id: 'f', kind: 'file', caption: 'Plan' },
    ]
    expect(renderPastedNoteFragment({ markdown, images }, files)).toBe(
      '- See **The dog** here\n\nand ![The cat2](fendles://attachment/p)\n[Plan](fendles://attachment/f)',
    )
  })

  test('keeps a picture directly below a list', () => {
    const markdown = '- Milk\ncat'
    const images = [at(markdown, 'cat')]
    const files: SavedFile[] = [{ ...picture, sourceIndex: 0 }]
    expect(renderPastedNoteFragment({ markdown, images }, files)).toBe(
      '- Milk\n![The cat](fendles://attachment/p)',
    )
  })

  test.each([
    ['in code', '`cat`', {}, 'position'],
    ['not just letters and digits', 'c-t', { from: 0, to: 3 }, 'position'],
    ['in the text twice', 'cat and cat2', {}, 'position'],
    ['beyond the end', 'cat', { to: 9 }, 'content'],
    ['without a file', 'cat', { fileIndex: -1 }, 'content'],
  ])('is refused if a placeholder is %s', (_, markdown, range, reason) => {
    const images = [{ ...at(markdown, 'cat'), ...range }]
    expect(() => renderPastedNoteFragment({ markdown, images }, [])).toThrow(reason)
  })
})
