import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { checklistLineTaskId, checklistListTaskId } from './derivedTaskId'

test('derives a task’s id from its note and a character in the note’s document', () => {
  const char = { client: 12, clock: 3 }
  const id = checklistLineTaskId('note', char)
  const digest = createHash('sha1').update('fendles:checklist-line-task:note:12:3').digest('hex')
  expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-5[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
  expect(id.slice(0, 13)).toBe(`${digest.slice(0, 8)}-${digest.slice(8, 12)}`)
  expect(id.slice(24)).toBe(digest.slice(20, 32))
  expect(checklistListTaskId('note', char)).not.toBe(id)
  expect(checklistLineTaskId('other', char)).not.toBe(id)
})
