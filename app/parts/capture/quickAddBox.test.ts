import { expect, test } from 'vitest'
import {
  closeNoteBoxIfOpen,
  forgetClosedBox,
  getQuickAddBox,
  openNoteBox,
  registerNoteBoxClose,
} from './quickAddBox'

test('doesn’t close a newer box when the old one closes', async () => {
  const left: string[] = []
  openNoteBox()
  const first = getQuickAddBox()?.key ?? 0
  const forget = registerNoteBoxClose(async () => {
    left.push('first')
    throw new Error('The phone is full.')
  })
  openNoteBox()
  expect(left).toEqual(['first'])

  // The new screen is mounted before the old one is removed.
  registerNoteBoxClose(async () => void left.push('second'))
  forget()
  forgetClosedBox(first)
  expect(getQuickAddBox()?.key).toBe(first + 1)

  await closeNoteBoxIfOpen()
  expect(left).toEqual(['first', 'second'])
  forgetClosedBox(first + 1)
  expect(getQuickAddBox()).toBeNull()
})
