import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/ids/limits'
import { toSpeechRate } from '@fendles/core/recordings/toSpeechRate'
import { requestRecordingPermissionsAsync, setAudioModeAsync } from 'expo-audio'
import AudioModule from 'expo-audio/build/AudioModule'
import { keepScreenOn } from './keepScreenOn'
import { MicrophoneRefusedError, type OpenMicrophone } from './microphonePort'

/** A call silences the stream without a word. Otherwise there is news ten times a second. */
const SILENT_MS = 2000

export const openMicrophone: OpenMicrophone = async ({ onSound, onLost }) => {
  const { granted } = await requestRecordingPermissionsAsync()
  if (!granted) throw new MicrophoneRefusedError()
  await setRecording(true)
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
  // Android gives the app no more sound once the screen is dark.
  const letScreenRest = keepScreenOn()
  const close = () => {
    clearTimeout(silence)
    letScreenRest()
    stream.removeAllListeners('audioStreamBuffer')
    stream.stop()
    stream.release()
    // Recordings would play without a sound.
    void setRecording(false)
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

function setRecording(allowsRecording: boolean): Promise<void> {
  return setAudioModeAsync({
    allowsRecording,
    allowsBackgroundRecording: allowsRecording,
    // What is left out counts as false, and then iPhones refuse to record.
    playsInSilentMode: true,
  })
}
