import { Compartment, EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { expect, test } from 'vitest'
import { showInCell } from './cellEditor'
import { filesInText } from './filesInText'
import { noteBlocks } from './noteBlocks'
import { tables } from './tables'
import type { TableWidget } from './tableWidget'
import { openNote } from './testNote'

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

test.each([
  ['at the end of a cell', 'Ada, |', 'Ada, Ben', 'Ada, Eve| Ben'],
  ['before another space', 'Ada | Zoe', 'Ada Ben Zoe', 'Ada Eve| Ben Zoe'],
])('keeps a space typed %s when somebody else writes there', (_where, before, text, after) => {
  const cell = openNote(`\u00a0${before}`)
  showInCell(cell.view, text)
  cell.type('Eve')
  expect(cell.shown()).toBe(`\u00a0${after}`)
})

function tableIn(state: EditorState): TableWidget {
  const drawn = state.facet(EditorView.decorations).filter((set) => typeof set !== 'function')
  const [widget] = drawn.flatMap((set) => set.iter().value?.spec.widget ?? [])
  return widget
}
