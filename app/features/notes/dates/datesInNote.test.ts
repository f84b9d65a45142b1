import { expect, test } from 'vitest'
import { datesInNote } from './datesInNote'

test('resolves dates relative to when the note was edited', () => {
  const note = { content: 'Homework is due on Thursday', editedAt: '2026-12-27T10:00:00Z' }
  const [thursday] = datesInNote(note, 'UTC')
  expect(thursday?.date.toISOString()).toMatch(/^2026-12-31/)
})
