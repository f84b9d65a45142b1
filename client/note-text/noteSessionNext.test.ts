import { expect, test } from 'vitest'
import type { NoteStanding } from '../writes/note-document/noteStanding'
import {
  afterRefusal,
  isStuck,
  mayExchange,
  type NoteSessionEvent,
  type NoteSessionState,
  noteSessionNext,
} from './noteSessionNext'

const standing: NoteStanding = {
  isDeleted: false,
  isDeletedHere: false,
  isOwn: true,
  isShared: false,
  changedAt: '2026-03-02T10:00:00.000Z',
  isQueued: false,
  queuedTexts: null,
}
const after = (...events: NoteSessionEvent[]) =>
  events.reduce<NoteSessionState>(noteSessionNext, { kind: 'loading' })
const readAs = (change: Partial<NoteStanding>): NoteSessionEvent => ({
  type: 'read',
  kind: 'ready',
  standing: { ...standing, ...change },
  access: null,
  earlierText: null,
})

test.each([
  ['the server has yet to hear of the note', {}, 'not_found', true, 'tryLater'],
  ['a note that is nowhere any more', { changedAt: null }, 'not_found', false, 'tell'],
  ['others took the note back', { isOwn: false, isShared: true }, 'not_found', true, 'endAccess'],
  ['others let one only read', { isOwn: false, isShared: true }, 'read_only', true, 'keepWords'],
  ['newer words may be what it missed', {}, 'too_long', true, 'sendNewWords'],
  ['nothing new could help', {}, 'too_long', false, 'tell'],
  ['no words bring back a deleted note by themselves', {}, 'note_deleted', true, 'markDeleted'],
])('%s', (_, change, code, hasNewWords, step) => {
  expect(afterRefusal(after(readAs(change)), { code, hasNewWords })).toBe(step)
})

const refused = [readAs({}), { type: 'refused', code: 'too_long', message: 'Too long.' }] as const

test.each<[string, NoteSessionEvent, boolean]>([
  ['what others write', { type: 'newsHeard' }, false],
  ['the same words, read anew', readAs({}), false],
  ['new words of one’s own', { type: 'typingSaved' }, true],
  ['another try that the person asks for', { type: 'retried' }, true],
])('after a refusal: %s', (_, event, mayGo) => {
  const state = after(...refused, event)
  expect([mayExchange(state), isStuck(state)]).toEqual([mayGo, !mayGo])
})
