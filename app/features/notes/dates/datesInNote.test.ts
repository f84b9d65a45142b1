import { expect, test } from 'vitest'
import { datesInNote } from './datesInNote'

test('resolves dates relative to when the text was written', () => {
  const note = { content: 'Homework is due on Thursday', writtenAt: '2026-12-27T10:00:00Z' }
  const [thursday] = datesInNote(note, 'UTC')
  expect(thursday?.date.toISOString()).toMatch(/^2026-12-31/)
})
