import { EditorState, type TransactionSpec } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import { expect, test } from 'vitest'
import { noteBlocks } from './noteBlocks'
import { renumberLists } from './renumberLists'
import { writingKeys } from './writingKeys'

/** Presses a key, or deletes the line of the caret. "|" marks the caret in the text. */
function press(key: string, marked: string): string {
  const anchor = marked.indexOf('|')
  let state = EditorState.create({
    doc: marked.replace('|', ''),
    selection: { anchor },
    extensions: [noteBlocks, renumberLists],
  })
  const view = {
    get state() {
      return state
    },
    dispatch: (change: TransactionSpec) => {
      state = state.update(change).state
    },
  } as EditorView
  if (key === 'Delete line') {
    const { from, to } = state.doc.lineAt(anchor)
    view.dispatch({
      changes: { from, to: Math.min(to + 1, state.doc.length) },
      userEvent: 'delete',
    })
  } else writingKeys.find((binding) => binding.key === key)?.run?.(view)
  return state.doc.toString()
}

test.each([
  ['Enter', '1. Soup|\n2. Fish\n3. Cake', '1. Soup\n2. \n3. Fish\n4. Cake'],
  ['Delete line', '|1. Soup\n2. Fish\n   - raw\n3. Cake', '1. Fish\n   - raw\n2. Cake'],
  ['Backspace', '1. Soup\n2. |\n3. Cake', '1. Soup\n2. Cake'],
  ['Backspace', '1. Soup\n2. |', '1. Soup\n\n'],
  ['Tab', '1. Soup\n2. Fish|\n3. Cake', '1. Soup\n   1. Fish\n2. Cake'],
  ['Tab', '24. Dezember Oma\n25. Dezember Opa|', '24. Dezember Oma\n    25. Dezember Opa'],
  ['Enter', '24. Dezember Oma|\n25. Dezember Opa', '24. Dezember Oma\n25. \n25. Dezember Opa'],
  ['Delete line', '3. Berlin\n|2. Paris\n1. Rome', '3. Berlin\n1. Rome'],
  ['Delete line', '1. May Rome\n|8. May Bern\n12. May Oslo', '1. May Rome\n12. May Oslo'],
  ['Delete line', '1. Soup\n2. Fish\n|Cake\n24. Dezember', '1. Soup\n2. Fish\n24. Dezember'],
])('numbers lists correctly after "%s" in %j', (key, before, after) => {
  expect(press(key, before)).toBe(after)
})
