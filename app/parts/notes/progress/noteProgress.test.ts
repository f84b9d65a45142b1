import type { PendingNote } from '@fendles/client/reads/pendingNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { hasFilingFailed } from './filingState'
import { noteProgressWording, progressByNote } from './noteProgress'

const SAVED = '2026-03-05T12:00:00.000Z'
const LAST_MOMENT = Date.parse(SAVED) + 180_000
const here = { now: LAST_MOMENT, isOnline: true, isAiOff: false }
const note: PendingNote = {
  noteId: idFrom('plums'),
  at: 'server',
  status: 'pending',
  step: null,
  createdAt: SAVED,
}

test.each<[Partial<PendingNote>, string | null, Partial<typeof here>?]>([
  [{ at: 'queue' }, 'Sending'],
  [{ at: 'queue' }, 'Waiting for a connection', { isOnline: false }],
  [{ at: 'queue' }, 'Sending', { isAiOff: true }],
  [{ at: 'refused' }, 'Couldn’t send'],
  [{}, 'Sorting'],
  [{}, null, { now: LAST_MOMENT + 1 }],
  [{}, null, { isAiOff: true }],
  [{ status: 'processing', step: 'enriching' }, 'Reading the link'],
  [{ step: 'failed' }, null],
  [{ status: 'classified', step: 'done' }, null],
])('shows the progress of a new note with %j as %j', (changes, words, change) => {
  const progress = progressByNote([{ ...note, ...changes }], { ...here, ...change }).get('plums')
  expect(progress ? noteProgressWording(progress) : null).toBe(words)
})

test('shows a refused change even if a later edit is still waiting', () => {
  const notes: PendingNote[] = [
    { ...note, at: 'refused' },
    { ...note, at: 'queue' },
  ]
  expect(progressByNote(notes, here).get('plums')).toEqual({ kind: 'stuck' })
})

test.each([
  ['pending', null, false],
  ['pending', 'failed', true],
  ['processing', 'failed', false],
  ['failed', null, true],
  ['classified', 'done', false],
  ['classified', 'failed', true],
])('tells whether filing has failed with status %s and step %s', (status, step, hasFailed) => {
  expect(hasFilingFailed({ status, step })).toBe(hasFailed)
})
