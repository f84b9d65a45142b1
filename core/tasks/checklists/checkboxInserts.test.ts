import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import { resolveBlockAnchor } from '../blockAnchor'
import { checkboxInserts } from './checkboxInserts'

function spanOf(text: string, words: string, taskId = words) {
  const start = text.indexOf(words)
  return { start, end: start + words.length, taskId: idFrom<ThingId>(taskId) }
}

test('adds a checkbox to each line that is a task, and keeps the tasks linked to their lines', () => {
  const text = 'Plans\n  buy tea\r\n1. call Ann about it\n* map'
  const spans = ['map', 'buy tea', 'call Ann'].map((words) => spanOf(text, words))
  const made = checkboxInserts(text, [...spans, spanOf(text, 'buy tea', 'second')])
  expect(made?.content).toBe('Plans\n  - [ ] buy tea\r\n1. call Ann about it\n* [ ] map')
  expect(made?.inserts).toEqual([
    { at: 8, text: '- [ ] ' },
    { at: 40, text: '[ ] ' },
  ])
  const anchored = [...(made?.anchors ?? [])].map(([id, anchor]) => [
    id,
    resolveBlockAnchor(made?.content ?? '', anchor).state,
    anchor.anchorText,
  ])
  expect(anchored).toEqual([
    ['buy tea', 'live', 'buy tea'],
    ['map', 'live', 'map'],
  ])
})

test('adds no checkbox if the line already has one, or if only part of the line is a task', () => {
  const text = 'buy tea today\n- [ ] map'
  expect(checkboxInserts(text, [spanOf(text, 'buy tea'), spanOf(text, 'map')])).toBeNull()
})
