import { EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { expect, test } from 'vitest'
import { filesInText, writtenBesidePicture } from './filesInText'
import type { FileWidget } from './fileWidget'
import { noteBlocks } from './noteBlocks'

const open = (doc: string) => EditorState.create({ doc, extensions: [noteBlocks, filesInText] })

function shown(state: EditorState): string {
  let text = state.doc.toString()
  for (const [from, to, { reference }] of widgetsOf(state).toReversed()) {
    const file = `<${reference.isPicture ? 'picture' : 'file'} ${reference.id} ${reference.caption}>`
    text = text.slice(0, from) + file + text.slice(to)
  }
  return text
}

function widgetsOf(state: EditorState): [from: number, to: number, FileWidget][] {
  const [drawn] = state.facet(EditorView.decorations)
  if (!drawn || typeof drawn === 'function') throw new Error('Nothing is drawn.')
  const files: [number, number, FileWidget][] = []
  drawn.between(0, state.doc.length, (from, to, { spec }) => {
    files.push([from, to, spec.widget])
  })
  return files
}

const P = '![Us](fendles://attachment/p)'
const F = '[my\\_lease **v2**](fendles://attachment/f)'

test.each([
  ['draws a picture on its own line', `Sun\n${P}\nRain`, 'Sun\n<picture p Us>\nRain'],
  [
    'draws files between words',
    `- [ ] see ${F}, ${P}`,
    '- [ ] see <file f my_lease v2>, <picture p Us>',
  ],
  [
    'ignores pictures on the web and links to notes',
    '![](https://a.test/p) [a](fendles://note/p)',
    '![](https://a.test/p) [a](fendles://note/p)',
  ],
  ['ignores files in code', `\`\`\`\n${P}\n\`\`\``, `\`\`\`\n${P}\n\`\`\``],
])('%s', (_what, text, expected) => {
  expect(shown(open(text))).toBe(expected)
})

test('after each change to the text, draws all files that aren’t in code', () => {
  let state = open(`Sun\n${P}\nRain`)
  const type = (from: number, insert: string, to = from) => {
    state = state.update({ changes: { from, to, insert } }).state
    return shown(state)
  }
  expect(type(0, 'The ')).toBe('The Sun\n<picture p Us>\nRain')
  expect(type(8, `${F}\n`)).toBe('The Sun\n<file f my_lease v2>\n<picture p Us>\nRain')
  expect(type(0, '```\n')).toBe(state.doc.toString())
  type(4, '```\n')
  expect(type(7, 'x')).toBe(state.doc.toString())
  expect(type(0, '', 9)).toBe('The Sun\n<file f my_lease v2>\n<picture p Us>\nRain')
  expect(type(7, '', state.doc.length)).toBe('The Sun')
})

test.each([
  ['highlights a selected picture', 4, 4 + P.length, [true, false]],
  ['highlights all files if the whole text is selected', 0, 100, [true, true]],
  ['highlights no files if only words are selected', 0, 4, [false, false]],
  ['highlights no files if nothing is selected', 4, 4, [false, false]],
])('%s', (_what, anchor, head, selected) => {
  const state = open(`Sun\n${P}\n${F}`)
  const selection = { anchor, head: Math.min(head, state.doc.length) }
  expect(
    widgetsOf(state.update({ selection }).state).map(([, , { fileState }]) => fileState.isSelected),
  ).toEqual(selected)
})

test.each([
  ['text typed before a picture goes on a new line above it', 4, 4, `Sun\nRain|\n${P}\nSea`],
  [
    'text typed after a picture goes on a new line below it',
    4 + P.length,
    4 + P.length,
    `Sun\n${P}\nRain|\nSea`,
  ],
  [
    'text typed over the words after a picture goes on a new line below it',
    4 + P.length,
    8 + P.length,
    `Sun\n${P}\nRain|`,
  ],
  ['text typed over a picture replaces it', 4, 4 + P.length, null],
  ['text typed elsewhere stays on its line', 3, 3, null],
])('%s', (_where, from, to, expected) => {
  const state = open(`Sun\n${P}\nSea`)
  const change = writtenBesidePicture(state, { from, to }, 'Rain')
  const after = change && state.update(change).state
  const caret = after?.selection.main.head
  expect(after && `${after.sliceDoc(0, caret)}|${after.sliceDoc(caret)}`).toBe(expected)
})
