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
  newerText: null,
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
    'keeps the text separately if the note has become read-only',
    { isOwn: false, isShared: true },
    'read_only',
    true,
    'keepText',
  ],
  ['sends newer text, which the server may accept', {}, 'too_long', true, 'sendNewText'],
  ['reports a refusal if there is no newer text', {}, 'too_long', false, 'showRefusal'],
  [
    'marks a note deleted elsewhere as deleted, even if there is newer text',
    {},
    'note_deleted',
    true,
    'markDeleted',
  ],
])('after a refusal: %s', (_, change, code, hasNewText, step) => {
  expect(afterRefusal(after(readAs(change)), { code, hasNewText })).toBe(step)
})

const refused = [readAs({}), { type: 'refused', code: 'too_long', message: 'Too long.' }] as const

test.each<[string, NoteSessionEvent, boolean]>([
  ['refused text isn’t sent again when others change the note', { type: 'newsHeard' }, false],
  ['refused text isn’t sent again when the note is read from the database', readAs({}), false],
  ['refused text is sent again after more typing', { type: 'typingSaved' }, true],
  ['refused text is sent again if the person retries', { type: 'retried' }, true],
])('%s', (_, event, isSentAgain) => {
  const state = after(...refused, event)
  expect([mayExchange(state), isStuck(state)]).toEqual([isSentAgain, !isSentAgain])
})
