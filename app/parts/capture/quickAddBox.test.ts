import { expect, test } from 'vitest'
import {
  leaveNoteBoxIfOpen,
  newBoxGone,
  newBoxNow,
  openNoteBox,
  registerNoteBoxLeave,
} from './quickAddBox'

test('doesn’t close a newer box when the old one closes', async () => {
  const left: string[] = []
  openNoteBox()
  const first = newBoxNow()?.key ?? 0
  const forget = registerNoteBoxLeave(async () => {
    left.push('first')
    throw new Error('The phone is full.')
  })
  openNoteBox()
  expect(left).toEqual(['first'])

  // The new screen is mounted before the old one is removed.
  registerNoteBoxLeave(async () => void left.push('second'))
  forget()
  newBoxGone(first)
  expect(newBoxNow()?.key).toBe(first + 1)

  await leaveNoteBoxIfOpen()
  expect(left).toEqual(['first', 'second'])
  newBoxGone(first + 1)
  expect(newBoxNow()).toBeNull()
})
