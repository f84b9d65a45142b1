import { EditorState, type TransactionSpec } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import { expect, test } from 'vitest'
import { noteBlocks } from './noteBlocks'
import { renumberLists } from './renumberLists'
import { writingKeys } from './writingKeys'

/** "|" marks the caret. */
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
  [
    'renumbers the items below a new one',
    'Enter',
    '1. Soup|\n2. Fish\n3. Cake',
    '1. Soup\n2. \n3. Fish\n4. Cake',
  ],
  [
    'keeps “Salt” nested when Enter splits the item above it at a space',
    'Enter',
    '1. Soup| today\n   - Salt',
    '1. Soup \n2. today\n   - Salt',
  ],
  [
    'renumbers the items below a deleted one',
    'Delete line',
    '|1. Soup\n2. Fish\n   - raw\n3. Cake',
    '1. Fish\n   - raw\n2. Cake',
  ],
  [
    'renumbers the items below an empty one that Backspace removes',
    'Backspace',
    '1. Soup\n2. |\n3. Cake',
    '1. Soup\n2. Cake',
  ],
  [
    'keeps “1. Soup” when the item below it becomes plain text',
    'Backspace',
    '1. Soup\n2. |',
    '1. Soup\n\n',
  ],
  [
    'numbers a nested item separately',
    'Tab',
    '1. Soup\n2. Fish|\n3. Cake',
    '1. Soup\n   1. Fish\n2. Cake',
  ],
  [
    'doesn’t renumber a date such as “25. Dezember” when Tab indents it',
    'Tab',
    '24. Dezember Oma\n25. Dezember Opa|',
    '24. Dezember Oma\n    25. Dezember Opa',
  ],
  [
    'doesn’t renumber a date below a new item',
    'Enter',
    '24. Dezember Oma|\n25. Dezember Opa',
    '24. Dezember Oma\n25. \n25. Dezember Opa',
  ],
  [
    'renumbers the items below nested ones when the item above becomes plain text',
    'Backspace',
    '1. Soup\n2. |Fish\n   - raw\n3. Cake',
    '1. Soup\n\nFish\n   - raw\n1. Cake',
  ],
  [
    'renumbers a list inside a date',
    'Enter',
    '24. Dezember\n    1. Soup|\n    2. Cake\n25. Dezember',
    '24. Dezember\n    1. Soup\n    2. \n    3. Cake\n25. Dezember',
  ],
  [
    'keeps numbers that count down',
    'Delete line',
    '3. Berlin\n|2. Paris\n1. Rome',
    '3. Berlin\n1. Rome',
  ],
  [
    'doesn’t renumber dates, even if the first is “1. May”',
    'Delete line',
    '1. May Rome\n|8. May Bern\n12. May Oslo',
    '1. May Rome\n12. May Oslo',
  ],
  [
    'doesn’t renumber a date that ends up directly below a numbered list',
    'Delete line',
    '1. Soup\n2. Fish\n|Cake\n24. Dezember',
    '1. Soup\n2. Fish\n24. Dezember',
  ],
  [
    'doesn’t renumber a date that ends up below a numbered list and empty lines',
    'Delete line',
    '1. Soup\n2. Fish\n|Cake\n\n\n24. Dezember',
    '1. Soup\n2. Fish\n\n\n24. Dezember',
  ],
])('%s', (_what, key, before, after) => {
  expect(press(key, before)).toBe(after)
})
