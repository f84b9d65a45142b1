import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/ids/limits'
import { toSpeechRate } from '@fendles/core/recordings/toSpeechRate'
import { requireOptionalNativeModule } from 'expo'
import { createAudioPlayer, requestRecordingPermissionsAsync } from 'expo-audio'
import AudioModule from 'expo-audio/build/AudioModule'
import { keepScreenOn } from './keepScreenOn'
import { MicrophoneRefusedError, type OpenMicrophone } from './microphonePort'
import { letRecord } from './soundMode'

/** Only Android needs it (`modules/background-microphone`). */
const background = requireOptionalNativeModule<{ keep(): void; letGo(): void }>(
  'BackgroundMicrophone',
)

/** A call silences the stream without a word. Otherwise there is news ten times a second. */
const SILENT_MS = 2000

export const openMicrophone: OpenMicrophone = async ({ onSound, onLost }) => {
  const { granted } = await requestRecordingPermissionsAsync()
  if (!granted) throw new MicrophoneRefusedError()
  await letRecord(true)
  const stream = new AudioModule.AudioStream({
    sampleRate: TRANSCRIBE_SAMPLE_RATE,
    channels: 1,
    encoding: 'float32',
  })
  let convert: ReturnType<typeof toSpeechRate> | null = null
  let silence: ReturnType<typeof setTimeout>
  const waitForMore = () => {
    clearTimeout(silence)
    silence = setTimeout(onLost, SILENT_MS)
  }
  stream.addListener('audioStreamBuffer', ({ data, sampleRate }) => {
    waitForMore()
    // Some phones don't deliver the rate that was asked for.
    convert ??= toSpeechRate(sampleRate)
    onSound(convert(new Float32Array(data)))
  })
  const letMicrophoneGo = keepMicrophone()
  const close = () => {
    clearTimeout(silence)
    stream.removeAllListeners('audioStreamBuffer')
    stream.stop()
    stream.release()
    letMicrophoneGo()
    // Recordings would play without a sound.
    void letRecord(false)
  }
  try {
    await stream.start()
  } catch (error) {
    close()
    throw error
  }
  waitForMore()
  return close
}

/** Keeps the phone from taking the microphone away, until the returned function is called. */
function keepMicrophone(): () => void {
  // Shortly after a player rests, an iPhone ends all sound of the app unless another one plays. It
  // doesn't count the microphone, but it does count this player, which has nothing to play.
  const player = createAudioPlayer(null, { keepAudioSessionActive: true })
  player.play()
  background?.keep()
  // People read along while they speak.
  const letScreenRest = keepScreenOn()
  return () => {
    letScreenRest()
    background?.letGo()
    player.remove()
  }
}
