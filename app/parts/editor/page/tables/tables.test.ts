import { Compartment, EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { expect, test } from 'vitest'
import { filesInText } from '../filesInText'
import { noteBlocks } from '../noteBlocks'
import { openNote } from '../testNote'
import { editsOfCell, showInCell } from './cellEditor'
import { renderCellText } from './renderCellText'
import { tables } from './tables'
import type { TableWidget } from './tableWidget'

test('redraws a table when it becomes editable or read-only', () => {
  const access = new Compartment()
  const mayWrite = (may: boolean) => EditorState.readOnly.of(!may)
  const reading = EditorState.create({
    doc: '| Seed |\n| --- |\n| Beans |',
    extensions: [noteBlocks, filesInText, tables, access.of(mayWrite(false))],
  })
  const writing = reading.update({ effects: access.reconfigure(mayWrite(true)) }).state
  const readingAgain = writing.update({ effects: access.reconfigure(mayWrite(false)) }).state
  expect(tableIn(writing).eq(tableIn(reading))).toBe(false)
  expect(tableIn(readingAgain).eq(tableIn(writing))).toBe(false)
})

test('shows typed words in angle brackets in a cell', () => {
  expect(renderCellText('"No," <sighs> if a<b and c>d')).toEqual(['"No," <sighs> if a<b and c>d'])
})

test('finds the text of a cell after several spaces', () => {
  const doc = '| Cost |\n| ---: |\n|   240 |'
  const extensions = [noteBlocks, filesInText, tables]
  const { rows } = tableIn(EditorState.create({ doc, extensions }))
  expect(rows[1]).toMatchObject([{ text: '240', at: doc.indexOf('240') }])
})

test.each([
  ['in a list item is drawn, without the item below', '1. Fever\n\n', ['Dose', '2 g']],
  ['below other text is code', 'Fever\n\n', null],
])('an indented table %s', (_what, above, cells) => {
  const doc = `${above}\t\t| Dose |\n\t\t| - |\n\t\t| 2 g |\n\t- Tea | Rum`
  const widget = tableIn(EditorState.create({ doc, extensions: [noteBlocks, filesInText, tables] }))
  const places = widget?.rows.flat().map(({ at, text }) => {
    const start = doc.indexOf(widget.source) + at
    return doc.slice(start, start + text.length)
  })
  expect(places ?? null).toEqual(cells)
})

test.each([
  ['a selection dragged into a table includes it', 1, 1, 'b\n\n| A |\n| --- |\n| B |'],
  ['a triple click on the line above doesn’t include a table', 3, 3, '\n'],
  ['Shift+ArrowLeft takes a table out of the selection', 1, 5, 'b\n\n'],
])('%s', (_what, anchor, headBefore, chosen) => {
  const doc = 'ab\n\n| A |\n| --- |\n| B |'
  const selection = { anchor, head: headBefore }
  const extensions = [noteBlocks, filesInText, tables]
  const note = EditorState.create({ doc, selection, extensions })
  const selecting = { selection: { anchor, head: 4 }, userEvent: 'select.pointer' }
  const { from, to } = note.update(selecting).newSelection.main
  expect(doc.slice(from, to)).toBe(chosen)
})

// Braces mark what is added to the cell.
test.each([
  ['a word at the end of the cell', 'Ada, |', 'Ada,{ Ben}', 'Ada, Eve| Ben'],
  ['a word in the middle of the cell', 'Ada | Zoe', 'Ada{ Ben} Zoe', 'Ada Eve| Ben Zoe'],
  ['a second “a” after the caret', 'a|', 'a{a}', 'aEve|a'],
  ['a second “a” before the caret', 'a|', '{a}a', 'aaEve|'],
  ['an “a” on both sides of the caret', 'a|', '{a}a{a}', 'aaEve|a'],
])('keeps the caret in place when somebody else adds %s', (_what, before, added, after) => {
  expect(typeAfterChange(before, added)).toBe(after)
})

test('puts the caret after a word that an undo restores', () => {
  expect(typeAfterChange('Ada|', 'Ada{ Ben}', 'undo')).toBe('Ada BenEve|')
})

/** Changes the cell from outside, then types "Eve" into it. */
function typeAfterChange(before: string, added: string, userEvent?: string): string {
  const cell = openNote(`\u00a0${before}`)
  const parts = added.split(/[{}]/)
  const kept = parts.filter((_, index) => index % 2 === 0)
  const changes = kept.slice(1).map((_, index) => ({
    from: 1 + kept.slice(0, index + 1).join('').length,
    insert: parts[2 * index + 1],
  }))
  const startState = EditorState.create({ doc: `|${kept.join('')}|` })
  const change = startState.update({ changes, userEvent })
  const { state } = change
  const update = { startState, state, changes: change.changes, transactions: [change] }
  showInCell(cell.view, { from: 1, to: state.doc.length - 1 }, update)
  cell.type('Eve')
  return cell.shown().slice(1)
}

test.each([
  ['a letter typed before equal ones', { from: 1, insert: 'a' }, { from: 0, to: 0, insert: 'a' }],
  ['a letter typed between equal ones', { from: 2, insert: 'a' }, { from: 1, to: 1, insert: 'a' }],
  ['the first of equal letters deleted', { from: 1, to: 2 }, { from: 0, to: 1, insert: '' }],
])('changes the note at the same place as the cell: %s', (_what, changes, edit) => {
  const cell = EditorState.create({ doc: '\u00a0aa' })
  expect(editsOfCell('aa', cell.update({ changes }))).toEqual([edit])
})

function tableIn(state: EditorState): TableWidget {
  const drawn = state.facet(EditorView.decorations).filter((set) => typeof set !== 'function')
  const [widget] = drawn.flatMap((set) => set.iter().value?.spec.widget ?? [])
  return widget
}
