import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import { anchorize } from '../blockAnchor'
import { displayedTaskChecks } from './displayedTaskChecks'
import { restoreTaskActionText } from './restoreTaskActionText'

const BEFORE = '# Trip\n- [ ] tent\n- [ ] map'
const AFTER = '# Trip\n- [x] tent\n- [ ] map'

function taskLine(text: string, words: string, lineChar: string | null = null) {
  const start = text.indexOf(words)
  const anchor = anchorize(text, start, start + words.length)
  return { ...anchor, lineChar, subtask: true, taskId: idFrom<ThingId>(words) }
}

function boxesAt(boxes: Record<string, number>) {
  return Object.assign(new Map(Object.entries(boxes)), { holds: () => true })
}

const tent = taskLine(AFTER, 'tent')
const keyedTent = taskLine(AFTER, 'tent', '1:9')

test.each([
  ['undoes a tick if the text hasn’t changed since', AFTER, BEFORE],
  ['undoes a tick after words were added above', `Plans\n${AFTER}`, `Plans\n${BEFORE}`],
  ['doesn’t undo a tick if the line was deleted', '# Trip\n- [ ] map', null],
  ['doesn’t undo a tick if the words of its line now appear twice', `${AFTER}\ntent`, null],
  ['doesn’t undo a tick if the box has been unticked since', BEFORE, null],
])('%s', (_case, current, text) => {
  const restored = restoreTaskActionText(BEFORE, AFTER, current, [tent])
  expect(restored).toEqual(text === null ? { ok: false } : { ok: true, text })
})

test('tells equal lines apart by the ids of their characters', () => {
  const current = `- [x] tent\n${AFTER}`
  const boxes = boxesAt({ '1:9': 21 })
  expect(restoreTaskActionText(BEFORE, AFTER, current, [keyedTent], boxes)).toEqual({
    ok: true,
    text: `- [x] tent\n${BEFORE}`,
  })
})

test('refuses to undo an action that changed more than its tasks’ checkboxes', () => {
  expect(restoreTaskActionText(BEFORE, `${AFTER}!`, AFTER, [tent])).toEqual({ ok: false })
  const bothTicked = AFTER.replace('[ ]', '[x]')
  expect(restoreTaskActionText(BEFORE, bothTicked, bothTicked, [tent])).toEqual({ ok: false })
})

test('shows the checkboxes that actions changed, using the last action for each', () => {
  const tick = { actionId: 'tick', outcome: 'accepted', before: BEFORE, after: AFTER }
  const untick = { actionId: 'untick', outcome: 'pending', before: AFTER, after: BEFORE }
  const box = { at: 16, taskId: 'tent' }
  const current = `Plans\n${BEFORE}`
  expect(displayedTaskChecks(current, [{ ...tick, lines: [tent] }])).toEqual([
    { ...box, checked: true, actionId: 'tick', phase: 'accepted' },
  ])
  const changes = [
    { ...tick, lines: [keyedTent] },
    { ...untick, lines: [keyedTent] },
  ]
  expect(displayedTaskChecks(current, changes, boxesAt({ '1:9': 16 }))).toEqual([
    { ...box, checked: false, actionId: 'untick', phase: 'pending' },
  ])
  expect(displayedTaskChecks('Plans', [{ ...tick, lines: [tent] }])).toEqual([])
})
