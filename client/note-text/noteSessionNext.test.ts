import { expect, test } from 'vitest'
import type { NoteSyncState } from '../writes/note-document/noteSyncState'
import {
  afterRefusal,
  isStuck,
  mayExchange,
  type NoteSessionEvent,
  type NoteSessionState,
  noteSessionNext,
} from './noteSessionNext'

const syncState: NoteSyncState = {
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
const readAs = (change: Partial<NoteSyncState>): NoteSessionEvent => ({
  type: 'read',
  kind: 'ready',
  syncState: { ...syncState, ...change },
  access: null,
  earlierText: null,
})

test.each([
  ['tries again later if the server doesn’t have the note yet', {}, 'not_found', true, 'tryLater'],
  [
    'reports a note that no longer exists anywhere',
    { changedAt: null },
    'not_found',
    false,
    'showRefusal',
  ],
  [
    'ends the access if others stopped sharing the note',
    { isOwn: false, isShared: true },
    'not_found',
    true,
    'endAccess',
  ],
  [
    'keeps the text if others only allow reading',
    { isOwn: false, isShared: true },
    'read_only',
    true,
    'keepText',
  ],
  ['sends newer text, which may solve the problem', {}, 'too_long', true, 'sendNewText'],
  ['reports a refusal if there is no newer text', {}, 'too_long', false, 'showRefusal'],
  [
    'marks a note deleted elsewhere as deleted, even if there is newer text',
    {},
    'note_deleted',
    true,
    'markDeleted',
  ],
])('%s', (_, change, code, hasNewText, step) => {
  expect(afterRefusal(after(readAs(change)), { code, hasNewText })).toBe(step)
})

const refused = [readAs({}), { type: 'refused', code: 'too_long', message: 'Too long.' }] as const

test.each<[string, NoteSessionEvent, boolean]>([
  ['isn’t sent again when others change the note', { type: 'newsHeard' }, false],
  ['isn’t sent again when the same text is read', readAs({}), false],
  ['is sent again after more typing', { type: 'typingSaved' }, true],
  ['is sent again if the person retries', { type: 'retried' }, true],
])('a refused text %s', (_, event, isSentAgain) => {
  const state = after(...refused, event)
  expect([mayExchange(state), isStuck(state)]).toEqual([isSentAgain, !isSentAgain])
})
