import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { readRecentActivity } from '@fendles/client/reads/activityLog'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { isoNow } from '@fendles/core/dates/rowTime'
import { attachmentPath, soundPath } from '@fendles/core/files/filePaths'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type CaptureDraft, openCaptureDraft } from './captureDraft'

let client: LibraryClient
beforeEach(async () => {
  client = await openTestClient()
})
afterEach(() => client.close())

const type = ({ draft }: Pick<CaptureDraft, 'draft'>, words: string) => {
  const body = draft.doc.getText('body')
  body.insert(body.length, words)
}
const bodyOf = ({ draft }: CaptureDraft) => textsOf(draft.doc).body
const savedWords = () => client.db.getAll(Sql`SELECT content FROM items`)

test('saves a note only once and with its last letters, even if saving is requested twice', async () => {
  const captureDraft = await openCaptureDraft(client)
  type(captureDraft, 'Oat ')
  const finishTyping = async () => {
    if (bodyOf(captureDraft) === 'Oat ') type(captureDraft, 'milk')
  }
  const saves = [captureDraft.save({ finishTyping }), captureDraft.save({ finishTyping })]
  const next = await openCaptureDraft(client)

  expect(await Promise.all(saves)).toEqual([captureDraft.draft.noteId, captureDraft.draft.noteId])
  expect(await savedWords()).toEqual([{ content: 'Oat milk' }])
  expect(await readRecentActivity(client.db)).toMatchObject([
    { kind: 'captured', label: 'Oat milk', noteId: captureDraft.draft.noteId },
  ])
  expect(bodyOf(next)).toBe('')
  type(next, 'Bread')
  await next.save({ finishTyping: async () => {} })
  expect(await savedWords()).toHaveLength(2)
})

test('turns the first line of a note into a weekly task if the person chose that', async () => {
  const captureDraft = await openCaptureDraft(client)
  const { noteId } = captureDraft.draft
  type(captureDraft, 'Call Ana on 3 May 2030 at 17:00\nHer number is on the fridge')
  captureDraft.draft.choose({ isTask: true, repeat: 'FREQ=WEEKLY;INTERVAL=1' })
  await captureDraft.save({ finishTyping: async () => {} })

  const tasks = await client.db.getAll(
    Sql`SELECT name, due_on, due_time, recurrence, ie.item_id FROM entities e
    JOIN item_entities ie ON ie.entity_id = e.id`,
  )
  expect(tasks).toEqual([
    {
      name: 'Call Ana on 3 May 2030 at 17:00',
      due_on: '2030-05-03',
      due_time: '17:00',
      recurrence: 'FREQ=WEEKLY;INTERVAL=1',
      item_id: noteId,
    },
  ])
})

test('counts “tomorrow” from the day it was typed, even if the note is finished after midnight and a restart', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 25, 23, 58) })
  const folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  const closed = await openTestClient({ folder })
  const { draft } = await openCaptureDraft(closed)
  type({ draft }, 'Call Ana tomorrow')
  draft.choose({ isTask: true })
  await draft.flushLocal()
  await closed.close()

  vi.setSystemTime(new Date(2026, 11, 26, 0, 1))
  const reopened = await openTestClient({ folder })
  const captureDraft = await openCaptureDraft(reopened)
  type(captureDraft, ' about the party\nWho brings the cake?')
  await captureDraft.save({ finishTyping: async () => {} })
  vi.useRealTimers()
  const days = await reopened.db.getAll(Sql`SELECT due_on FROM entities`)
  await reopened.close()
  await rm(folder, { recursive: true })
  expect(days).toEqual([{ due_on: '2026-12-26' }])
})

test('opens the composer with the text that couldn’t be saved before', async () => {
  const captureDraft = await openCaptureDraft(client)
  type(captureDraft, 'Oat milk')
  const finishTyping = () => Promise.reject(new Error('The editor is gone.'))
  await expect(captureDraft.save({ finishTyping })).rejects.toThrow('The editor is gone.')
  expect(await savedWords()).toEqual([])
  expect(bodyOf(await openCaptureDraft(client))).toBe('Oat milk')
})

test('doesn’t restore a discarded draft', async () => {
  const captureDraft = await openCaptureDraft(client)
  type(captureDraft, 'Oat milk')
  await captureDraft.draft.flushLocal()
  void captureDraft.discard({ endRecording: async () => {} })
  expect(bodyOf(await openCaptureDraft(client))).toBe('')
  expect(await client.signOut()).toEqual({ result: 'signed_out' })
})

test('deletes the files and recordings of a discarded draft', async () => {
  const { draft, discard } = await openCaptureDraft(client)
  const file = {
    id: newId(),
    kind: 'file' as const,
    mime: 'text/plain' as const,
    name: 'Words.txt',
    byteSize: 9,
    width: null,
    height: null,
    durationSec: null,
    inline: false,
  }
  const recording = {
    recordingId: newId(),
    recordedAt: isoNow(),
    byteSize: 9,
    durationMs: 1,
    peaks: null,
    liveWords: 'none' as const,
    liveWordsEndMs: null,
  }
  draft.setFiles([file])
  draft.setRecordings([recording])
  for (const path of [attachmentPath(file), soundPath(recording.recordingId)]) {
    await client.files.write(path, new Uint8Array(9))
  }
  await discard({ endRecording: async () => {} })
  expect(await client.files.list()).toEqual([])
})

test('reports the existing note if a new one contains only a link that was already saved', async () => {
  const onKnownLink = vi.fn()
  const save = async (words: string) => {
    const captureDraft = await openCaptureDraft(client)
    type(captureDraft, words)
    return captureDraft.save({ finishTyping: async () => {}, onKnownLink })
  }
  const first = await save('https://example.org/bread')
  await save('Like https://example.org/bread, but with rye')
  expect(onKnownLink).not.toHaveBeenCalled()
  await save('https://www.example.org/bread/')
  expect(onKnownLink.mock.calls).toEqual([[first]])
})
