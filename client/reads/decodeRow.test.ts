import { expect, test } from 'vitest'
import { decodeRow } from './decodeRow'

test('renames all columns of a row, and decodes the values of those that are in the table', () => {
  const row = {
    parent_item_id: 'a',
    due_all_day: 1,
    classification_is_guess: null,
    enrichment: '[1]',
    sort_1: 1,
  }
  expect(decodeRow('items', row)).toEqual({
    parentNoteId: 'a',
    dueAllDay: true,
    classificationIsGuess: false,
    enrichment: [1],
    sort1: 1,
  })
  expect(decodeRow('no_table', { due_all_day: 1, a__b: '[1]' })).toEqual({
    dueAllDay: 1,
    a_B: '[1]',
  })
})
