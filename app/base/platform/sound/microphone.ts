import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { createResampler } from '@fendles/core/recordings/createResampler'
import { requireOptionalNativeModule } from 'expo'
import { createAudioPlayer, requestRecordingPermissionsAsync } from 'expo-audio'
import AudioModule from 'expo-audio/build/AudioModule'
import { keepScreenOn } from '../background/keepScreenOn'
import { MicrophoneRefusedError, type OpenMicrophone } from './microphonePort'
import { letRecord } from './soundMode'

/** Lets Android record in the background (`modules/background-microphone`). */
const background = requireOptionalNativeModule<{ keep(): void; letGo(): void }>(
  'BackgroundMicrophone',
)

/**
 * If no audio arrives for this long, the microphone counts as lost. A phone call stops the audio without any event.
 * Normally there is new audio ten times a second.
 */
const SILENCE_TIMEOUT_MS = 2000

export const openMicrophone: OpenMicrophone = async ({ onSound, onLost }) => {
  const { granted } = await requestRecordingPermissionsAsync()
  if (!granted) throw new MicrophoneRefusedError()
  await letRecord(true)
  const stream = new AudioModule.AudioStream({
    sampleRate: TRANSCRIBE_SAMPLE_RATE,
    channels: 1,
    encoding: 'float32',
  })
  let convert: ReturnType<typeof createResampler> | null = null
  let silence: ReturnType<typeof setTimeout>
  const waitForMore = () => {
    clearTimeout(silence)
    silence = setTimeout(onLost, SILENCE_TIMEOUT_MS)
  }
  stream.addListener('audioStreamBuffer', ({ data, sampleRate }) => {
    waitForMore()
    // Some phones use a different sample rate than requested.
    convert ??= createResampler(sampleRate)
    onSound(convert(new Float32Array(data)))
  })
  const releaseMicrophone = keepMicrophone()
  const close = () => {
    clearTimeout(silence)
    stream.removeAllListeners('audioStreamBuffer')
    stream.stop()
    stream.release()
    releaseMicrophone()
    // While the phone is set to record, recordings are played without sound.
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

function keepMicrophone(): () => void {
  // An iPhone suspends the app's audio soon after a player has stopped, even while recording. This silent player
  // prevents that.
  const player = createAudioPlayer(null, { keepAudioSessionActive: true })
  player.play()
  background?.keep()
  // People read the transcript while they speak.
  const releaseScreen = keepScreenOn()
  return () => {
    releaseScreen()
    background?.letGo()
    player.remove()
  }
}
