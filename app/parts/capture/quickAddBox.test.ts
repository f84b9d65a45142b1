import { expect, test } from 'vitest'
import {
  closeNoteBoxIfOpen,
  forgetClosedBox,
  getQuickAddBox,
  openNoteBox,
  registerNoteBoxClose,
} from './quickAddBox'

test('doesn’t close a newer box when the old one closes', async () => {
  const closed: string[] = []
  openNoteBox()
  const first = getQuickAddBox()?.key ?? 0
  const forget = registerNoteBoxClose(async () => {
    closed.push('first')
    throw new Error('The phone is full.')
  })
  openNoteBox()
  expect(closed).toEqual(['first'])

  // The new box is mounted before the old one is unmounted.
  registerNoteBoxClose(async () => void closed.push('second'))
  forget()
  forgetClosedBox(first)
  expect(getQuickAddBox()?.key).toBe(first + 1)

  await closeNoteBoxIfOpen()
  expect(closed).toEqual(['first', 'second'])
  forgetClosedBox(first + 1)
  expect(getQuickAddBox()).toBeNull()
})
