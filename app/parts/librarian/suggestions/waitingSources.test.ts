import { expect, test } from 'vitest'
import { sourceNotice, type WaitingSources, waitingRow } from './waitingSources'

const allRead: WaitingSources = {
  isOffline: false,
  syncTrouble: null,
  library: 'ok',
  changeSets: 'ok',
  unreadableChanges: 0,
}

test.each<[string, Partial<WaitingSources>, string | null, string | null]>([
  ['everything has been read', {}, null, '3 changes for you to decide.'],
  ['the library is still being read', { library: 'pending' }, 'Still checking for more.', null],
  [
    'there is no network',
    { isOffline: true, changeSets: 'failed' },
    'You’re offline. There may be more waiting than this.',
    '3 changes for you to decide, so far.',
  ],
  [
    'the server isn’t answering',
    { syncTrouble: 'The server isn’t answering' },
    'The server isn’t answering. There may be more waiting than this.',
    '3 changes for you to decide, so far.',
  ],
  [
    'some of the Librarian’s changes can’t be read',
    { unreadableChanges: 2 },
    '2 changes from one night couldn’t be read.',
    '3 changes for you to decide, so far.',
  ],
])('when %s, says whether more suggestions may be waiting', (_case, sources, notice, detail) => {
  const current = { ...allRead, ...sources }
  expect(sourceNotice(current)).toBe(notice)
  const waiting = { count: 3, changeSets: [{ source: 'librarian' }], sources: current }
  expect(waitingRow(waiting)?.detail ?? null).toBe(detail)
  expect(waitingRow({ ...waiting, count: 0 })).toBeNull()
})
