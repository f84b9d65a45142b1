import { openTestClient } from '@fendles/client/library/testClient'
import { newId } from '@fendles/core/ids/recordId'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { Sql } from '@fendles/core/schema/sql'
import { beforeEach, expect, test, vi } from 'vitest'
import * as Y from 'yjs'
import { showMessage } from '../../base/frame/appMessage'
import type { Hearing } from '../../base/platform/sound/microphonePort'
import { createNoteRecorder } from './createNoteRecorder'
import type { Take } from './recordVoice'

const microphone = vi.hoisted(() => ({ hearing: null as Hearing | null }))

vi.mock('../../base/frame/appLog')
vi.mock('../../base/frame/appMessage')
vi.mock('../../base/api/api', () => ({
  api: { askLiveTranscription: () => Promise.reject(new Error('Nobody is there.')) },
}))
vi.mock('../../base/platform/sound/microphone', () => ({
  openMicrophone: async (hearing: Hearing) => {
    microphone.hearing = hearing
    return () => {}
  },
}))

beforeEach(() => vi.mocked(showMessage).mockClear())

test.each([
  [
    100_000,
    [4000],
    'Couldn’t keep listening · this device is full, but what you said so far is saved',
  ],
  [0, [], 'Couldn’t record anything · this device is full'],
])(
  'ends the recording when the device is full after %i bytes, and keeps what was recorded',
  async (room, kept, text) => {
    const client = await openTestClient()
    const write: typeof client.files.write = (path, bytes, at = 0) =>
      at > room
        ? Promise.reject(new Error('Full'))
        : client.files.write(path, bytes, at || undefined)
    const recorder = createNoteRecorder()
    const keep = vi.fn(async (_take: Take) => {})
    recorder.start(
      { ...client, files: { ...client.files, write } },
      { noteId: newId(), doc: new Y.Doc(), keep },
    )
    await expect.poll(() => recorder.getSnapshot()?.phase).toBe('recording')
    for (let second = 0; second < 6; second++) {
      microphone.hearing?.onSound(new Int16Array(TRANSCRIBE_SAMPLE_RATE).fill(1000))
    }
    await expect.poll(recorder.getSnapshot).toBeNull()
    expect(keep.mock.calls.map(([{ durationMs }]) => durationMs)).toEqual(kept)
    expect(vi.mocked(showMessage).mock.calls).toEqual([[{ kind: 'failure', text }]])
    await client.close()
  },
)

test('saves the current recording when the library closes', async () => {
  const client = await openTestClient()
  const recorder = createNoteRecorder()
  const keep = vi.fn(async () => void (await client.db.getAll(Sql`SELECT 1`)))
  recorder.start(client, { noteId: newId(), doc: new Y.Doc(), keep })
  await expect.poll(() => recorder.getSnapshot()?.phase).toBe('recording')
  microphone.hearing?.onSound(new Int16Array(TRANSCRIBE_SAMPLE_RATE).fill(1000))
  await client.close()
  expect(keep.mock.calls).toEqual([[expect.objectContaining({ durationMs: 1000 })]])
  expect(showMessage).not.toHaveBeenCalled()
})

test('says that the recording has ended if the person leaves the screen', async () => {
  const client = await openTestClient()
  const recorder = createNoteRecorder()
  const keep = vi.fn(async () => {})
  recorder.start(client, { noteId: newId(), doc: new Y.Doc(), keep })
  await expect.poll(() => recorder.getSnapshot()?.phase).toBe('recording')
  microphone.hearing?.onSound(new Int16Array(TRANSCRIBE_SAMPLE_RATE).fill(1000))
  recorder.leave()
  await expect.poll(recorder.getSnapshot).toBeNull()
  expect(keep).toHaveBeenCalledOnce()
  expect(showMessage).toHaveBeenCalledWith({
    kind: 'receipt',
    text: 'Recording stopped and saved',
  })
  await client.close()
})
