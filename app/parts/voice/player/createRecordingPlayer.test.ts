import type { SoundNews } from '@fendles/app/base/platform/sound/soundPort'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { expect, test, vi } from 'vitest'
import { createRecordingPlayer } from './createRecordingPlayer'

const note = {
  noteId: idFrom<NoteId>('note'),
  title: 'Walk',
  recordings: [
    { id: 'a', durationMs: 30_000 },
    { id: 'b', durationMs: 20_000 },
  ],
}

function setUp({ findSound = async (id: string) => `file:${id}` } = {}) {
  const calls: string[] = []
  let tell: (news: SoundNews) => void = () => {}
  const player = createRecordingPlayer({
    findSound,
    openSound(onNews) {
      tell = onNews
      return {
        load: async ({ address, seconds }) => void calls.push(`${address} at ${seconds}`),
        play: () => void calls.push('play'),
        pause: () => void calls.push('pause'),
        seek: (seconds) => void calls.push(`seek ${seconds}`),
        close: () => void calls.push('close'),
      }
    },
  })
  return {
    player,
    newCalls: () => calls.splice(0),
    hear: (news: Partial<SoundNews>) =>
      tell({ isPaused: false, isOver: false, seconds: 0, length: 0, ...news }),
    state: () => {
      const { phase, seconds } = player.getSnapshot() ?? {}
      return [phase, seconds]
    },
    becomes: (phase: string) => expect.poll(() => player.getSnapshot()?.phase).toBe(phase),
  }
}

test('plays recordings one after the other, and from the beginning if played again', async () => {
  const { player, newCalls, hear, state, becomes } = setUp()
  player.play(note)
  await becomes('playing')
  expect(newCalls()).toEqual(['file:a at 0', 'play'])

  hear({ seconds: 30, isOver: true })
  // Some players report the end twice.
  hear({ seconds: 30, isOver: true })
  expect(state()).toEqual(['loading', 30])
  await becomes('playing')
  hear({ seconds: 5 })
  expect(state()).toEqual(['playing', 35])
  hear({ seconds: 19.98, length: 19.99, isOver: true })
  expect(state()).toEqual(['paused', 50])
  expect(newCalls()).toEqual(['pause', 'file:b at 0', 'play'])

  player.play(note)
  await becomes('playing')
  expect(newCalls()).toEqual(['pause', 'file:a at 0', 'play'])
})

test('keeps its position when paused, and can seek', async () => {
  const { player, newCalls, hear, state, becomes } = setUp()
  player.play(note, 40)
  await becomes('playing')
  hear({ seconds: 12 })
  player.pause()
  player.seek(45)
  expect(state()).toEqual(['paused', 45])
  player.play(note)
  expect(newCalls()).toEqual(['file:b at 10', 'play', 'pause', 'seek 15', 'play'])
  player.seek(3)
  await becomes('playing')
  expect(state()).toEqual(['playing', 3])
  player.stop()
  expect(player.getSnapshot()).toBeNull()
})

test('can seek to a recording that was added after playback began', async () => {
  const { player, newCalls, state, becomes } = setUp()
  player.play({ ...note, recordings: note.recordings.slice(0, 1) })
  await becomes('playing')
  player.pause()
  newCalls()
  player.updateNote(note)
  player.seek(45)
  await becomes('playing')
  expect([newCalls(), state()]).toEqual([
    ['pause', 'file:b at 15', 'play'],
    ['playing', 45],
  ])
})

test('doesn’t play while the microphone is recording, but can change the position', async () => {
  const { player, newCalls, state, becomes } = setUp()
  player.play(note, 40)
  await becomes('playing')
  newCalls()
  const enablePlaying = player.disablePlaying()
  player.play(note, 45)
  expect([newCalls(), state()]).toEqual([
    ['pause', 'seek 15'],
    ['paused', 45],
  ])
  player.seek(3)
  expect([newCalls(), state()]).toEqual([[], ['paused', 3]])
  enablePlaying()
  player.play(note)
  await becomes('playing')
  expect(state()).toEqual(['playing', 3])
})

test('starts at the position of a search match, unless something is already playing', async () => {
  const { player, newCalls, state, becomes } = setUp()
  player.setPosition({ recordingId: 'b', seconds: 4 }, note)
  expect([newCalls(), state()]).toEqual([[], ['paused', 34]])
  player.play(note)
  await becomes('playing')
  expect(newCalls()).toEqual(['file:b at 4', 'play'])
  player.setPosition({ recordingId: 'a', seconds: 1 }, { ...note, noteId: idFrom('other') })
  expect(state()).toEqual(['playing', 34])
})

test('doesn’t play a sound that finishes loading after the person has paused', async () => {
  let arrive = (_address: string) => {}
  const findSound = () => new Promise<string>((resolve) => (arrive = resolve))
  const { player, newCalls, state } = setUp({ findSound })
  player.play(note)
  player.pause()
  arrive('file:a')
  await Promise.resolve()
  expect([newCalls(), state()]).toEqual([[], ['paused', 0]])
})

test('reports a missing sound and allows another try', async () => {
  const findSound = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue('file:a')
  const { player, becomes } = setUp({ findSound })
  player.play(note)
  await becomes('missing')
  player.play(note)
  await becomes('playing')
})

test('uses the length of the sound file if none is stored', async () => {
  const { player, hear, state, becomes } = setUp()
  player.play({ ...note, recordings: [{ id: 'a', durationMs: null }, ...note.recordings.slice(1)] })
  await becomes('playing')
  hear({ length: 10 })
  expect(player.getSnapshot()?.timeline.totalSeconds).toBe(30)
  player.seek(15)
  await becomes('playing')
  expect(state()).toEqual(['playing', 15])
})
