import { expect, test } from 'vitest'
import { anchorize } from '../blockAnchor'
import { type TaskLine, taskLineGone, tickChecklistLines } from './tickChecklistLines'

const TEXT = '# Trip\n- [ ] tent\n- [x] map'

function taskLine(words: string, values: Partial<TaskLine> = {}): TaskLine {
  const start = TEXT.indexOf(words)
  const anchor = anchorize(TEXT, start, start + words.length)
  return { ...anchor, state: 'done', lineChar: null, subtask: true, ...values }
}

// A `lineChar` identifies a line: "1:9" is "tent", whose checkbox is at offset 10. "1:5" was
// deleted, and "1:99" never existed.
const boxes = Object.assign(new Map([['1:9', 10]]), { holds: (key: string) => key !== '1:99' })

test.each([
  [
    'finds checkboxes by their words',
    [taskLine('tent'), taskLine('map', { state: 'open' })],
    '# Trip\n- [x] tent\n- [ ] map',
  ],
  ['changes nothing for a heading’s task', [taskLine('Trip', { subtask: false })], TEXT],
  [
    'uses the character that identifies a line rather than its words',
    [taskLine('map', { lineChar: '1:9' })],
    TEXT.replace('[ ]', '[x]'),
  ],
  [
    "ticks nothing if the line's character was deleted",
    [taskLine('tent', { lineChar: '1:5' })],
    TEXT,
  ],
  [
    "uses the words if the document never had the line's character",
    [taskLine('tent', { lineChar: '1:99' })],
    TEXT.replace('[ ]', '[x]'),
  ],
  [
    "doesn't tick the first line of a list when the list's own task is done",
    [taskLine('Trip', { lineChar: '1:9', subtask: false })],
    TEXT,
  ],
])('%s', (_case, lines, expected) => {
  expect(tickChecklistLines(TEXT, lines, boxes)).toBe(expected)
})

test('treats a line as deleted only if the document once had it', () => {
  const isGone = (lineChar: string | null) => taskLineGone({ lineChar }, boxes)
  expect(['1:5', '1:9', '1:99', null].map(isGone)).toEqual([true, false, false, false])
  expect(taskLineGone({ lineChar: '1:5' }, null)).toBe(false)
})
