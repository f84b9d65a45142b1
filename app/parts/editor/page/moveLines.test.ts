import { expect, test } from 'vitest'
import { openNote } from './testNote'

const TABLE = '| t |\n| - |\n| u |'

// “^” marks the caret.
test.each([
  ['down past a whole table', `- a\n- b^\n${TABLE}\n\nc`, 1, `- a\n${TABLE}\n- b^\n\nc`],
  ['up past a whole table', `a\n\n${TABLE}\n\nb^`, -1, `a\n\n\nb^\n${TABLE}`],
  ['down past an empty line', 'a^\n\nb', 1, '\na^\nb'],
  ['up past the last line of a quote', '> a\n> b\n\nc^', -1, '> a\n\nc^\n> b'],
  ['up out of a list', '- a\n\nb^\n- c', -1, '\nb^\n- a\n- c'],
] as const)('moves a line %s', (_where, before, step, after) => {
  const { view, press } = openNote('|')
  view.dispatch({ changes: { from: 0, insert: before.replace('^', '') } })
  view.dispatch({ selection: { anchor: before.indexOf('^') } })
  press(step < 0 ? 'MoveLineUp' : 'MoveLineDown')
  const { doc, selection } = view.state
  const { head } = selection.main
  expect(`${doc.sliceString(0, head)}^${doc.sliceString(head)}`).toBe(after)
})
