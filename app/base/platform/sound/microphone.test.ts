import type { AudioMode } from 'expo-audio'
import { expect, test, vi } from 'vitest'
import { openMicrophone } from './microphone'
import { openSound } from './sound'

/** The audio of an iPhone, as `expo-audio` behaves there. */
const phone = vi.hoisted(() => {
  const players = new Set<Player>()
  const holding = new Set<Player>()
  const session = { isActive: false, hears: false }

  function endSessionIfUnused(): void {
    setTimeout(() => {
      if (holding.size > 0 || [...players].some(({ paused }) => !paused)) return
      Object.assign(session, { isActive: false, hears: false })
    }, 100)
  }

  class Player {
    paused = true
    constructor(
      readonly source: unknown,
      readonly options: { keepAudioSessionActive?: boolean } = {},
    ) {
      players.add(this)
    }
    play() {
      this.paused = this.source === null
      if (this.options.keepAudioSessionActive) holding.add(this)
      session.isActive = true
    }
    pause() {
      this.paused = true
      if (!this.options.keepAudioSessionActive) endSessionIfUnused()
    }
    remove() {
      players.delete(this)
      if (holding.delete(this)) endSessionIfUnused()
    }
    replace(source: unknown) {
      Object.assign(this, { source })
    }
    addListener() {}
    setActiveForLockScreen() {}
  }

  class AudioStream {
    async start() {
      Object.assign(session, { isActive: true, hears: true })
    }
    stop() {
      session.hears = false
      endSessionIfUnused()
    }
    addListener() {}
    removeAllListeners() {}
    release() {}
  }

  async function setAudioModeAsync(mode: Partial<AudioMode>) {
    if (mode.allowsRecording && !mode.playsInSilentMode) throw new Error('cannot be set on iOS')
    if (!mode.allowsRecording) session.hears = false
  }

  return { session, Player, AudioStream, setAudioModeAsync }
})
vi.mock('expo', () => ({ requireOptionalNativeModule: () => null }))
vi.mock('../background/keepScreenOn', () => ({ keepScreenOn: () => () => {} }))
vi.mock('expo-audio', () => ({
  createAudioPlayer: (...given: ConstructorParameters<typeof phone.Player>) =>
    new phone.Player(...given),
  requestRecordingPermissionsAsync: async () => ({ granted: true }),
  setAudioModeAsync: phone.setAudioModeAsync,
}))
vi.mock('expo-audio/build/AudioModule', () => ({ default: { AudioStream: phone.AudioStream } }))

const LATER_MS = 200
const recording = { address: 'file:///talk.wav', title: 'A talk', seconds: 0 }

test('keeps recording on an iPhone while other sounds start and stop', async () => {
  vi.useFakeTimers()
  const sound = openSound(() => {})
  await sound.load(recording)
  sound.play()
  sound.pause()
  const close = await openMicrophone({ onSound: () => {}, onLost: () => {} })
  await vi.advanceTimersByTimeAsync(LATER_MS)
  expect(phone.session.hears, 'after a sound that was playing').toBe(true)

  await sound.load(recording)
  expect(phone.session.hears, 'while another sound gets ready').toBe(true)
  sound.pause()
  sound.close()
  await vi.advanceTimersByTimeAsync(LATER_MS)
  expect(phone.session.hears, 'after the last sound has gone').toBe(true)

  close()
  await vi.advanceTimersByTimeAsync(LATER_MS)
  expect(phone.session, 'other apps play again').toEqual({ isActive: false, hears: false })
})
