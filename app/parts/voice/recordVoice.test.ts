import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { soundPath } from '@fendles/core/files/filePaths'
import { newId } from '@fendles/core/ids/recordId'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Hearing, MicrophoneRefusedError } from '../../base/platform/sound/microphonePort'
import { recordVoice } from './recordVoice'

let client: LibraryClient
beforeEach(async () => {
  client = await openTestClient()
})
afterEach(() => client.close())

const drafts = () =>
  client.db.getAll(Sql`SELECT name FROM client_state WHERE name GLOB 'recording-draft:*'`)

/** Records with a fake microphone and without a transcriber. */
function speaker(changes: Partial<Parameters<typeof recordVoice>[0]> = {}) {
  const hearings: Hearing[] = []
  const closed = vi.fn()
  const voice = recordVoice({
    client,
    noteId: newId(),
    openMicrophone: async (hearing) => {
      hearings.push(hearing)
      return closed
    },
    askSession: () => Promise.reject(new Error('Nobody is there.')),
    ...changes,
  })
  return {
    voice,
    closed,
    phase: () => voice.getSnapshot().phase,
    say(seconds: number): void {
      const samples = new Int16Array(seconds * TRANSCRIBE_SAMPLE_RATE).fill(1000)
      hearings.at(-1)?.onSound(samples)
    },
    interrupt: () => hearings.at(-1)?.onLost(),
  }
}

test.each(['interrupted', 'paused'])(
  'continues the same sound file after a recording was %s',
  async (expectedPhase) => {
    const { voice, say, interrupt, phase, closed } = speaker()
    await expect.poll(phase).toBe('recording')
    say(2)
    if (expectedPhase === 'paused') voice.pause()
    else interrupt()
    say(5)
    expect(phase()).toBe(expectedPhase)
    expect(closed).toHaveBeenCalledOnce()
    voice.resume()
    await expect.poll(phase).toBe('recording')
    say(1)
    expect(voice.getSnapshot().seconds).toBe(3)

    const take = await voice.end()
    expect(take).toMatchObject({ durationMs: 3000, liveWords: 'none', liveWordsEndMs: null })
    expect(take?.peaks).toHaveLength(256)
    const address = await client.files.addressOf(soundPath(take?.recordingId ?? ''))
    const bytes = await readFile(fileURLToPath(address ?? ''))
    expect(bytes.readUInt32LE(40)).toBe(3 * 2 * TRANSCRIBE_SAMPLE_RATE)
    expect(bytes.length).toBe(take?.byteSize)
    // The recording stays registered until it is part of the note, so that it survives a crash.
    expect(await drafts()).toHaveLength(1)
  },
)

test('keeps what was recorded before the device was full', async () => {
  const write: LibraryClient['files']['write'] = (path, bytes, at = 0) =>
    at > 100_000
      ? Promise.reject(new Error('Full'))
      : client.files.write(path, bytes, at || undefined)
  const { voice, say, phase } = speaker({
    client: { ...client, files: { ...client.files, write } },
  })
  await expect.poll(phase).toBe('recording')
  for (let second = 0; second < 6; second++) say(1)
  await expect.poll(() => voice.getSnapshot().problem).toBe('no room')
  expect(await voice.end()).toMatchObject({ durationMs: 4000 })
})

test.each([
  ['refused', () => Promise.reject(new MicrophoneRefusedError())],
  ['no microphone', () => Promise.reject(new Error('None'))],
])(
  'reports “%s” and leaves nothing behind if recording can’t start',
  async (problem, openMicrophone) => {
    const filesBefore = await client.files.list()
    const { voice } = speaker({ openMicrophone })
    await expect.poll(() => voice.getSnapshot().problem).toBe(problem)
    expect(await voice.end()).toBeNull()
    expect(await drafts()).toEqual([])
    expect(await client.files.list()).toEqual(filesBefore)
  },
)

test('doesn’t start a recording that is discarded while the phone is asking for permission', async () => {
  const answer = Promise.withResolvers<() => void>()
  const { voice, closed } = speaker({ openMicrophone: () => answer.promise })
  await voice.discard()
  answer.resolve(closed)
  await expect.poll(() => closed.mock.calls.length).toBe(1)
  expect(voice.getSnapshot().phase).toBe('ended')
  expect(await drafts()).toEqual([])
})

test('continues the live transcript after unknown or harmless messages from the transcriber', async () => {
  const sockets: Partial<WebSocket>[] = []
  const socket = { send() {}, close() {} }
  vi.stubGlobal('WebSocket', function connect() {
    sockets.push(socket)
    return socket
  })
  const session = { token: 'token', wsUrl: 'ws://localhost', modelId: 'model' }
  const { voice } = speaker({ askSession: async () => session })
  await expect.poll(() => sockets.length).toBe(1)
  vi.unstubAllGlobals()
  const hear = (data: string) => Object(socket).onmessage({ data })
  hear('?')
  hear('{"message_type":"commit_throttled"}')
  hear('{"message_type":"partial_transcript","text":"Plums"}')
  expect(voice.getSnapshot().liveTranscript.unsettled).toBe('Plums')
  await voice.discard()
})
