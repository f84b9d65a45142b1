import { type AudioMode, setAudioModeAsync } from 'expo-audio'

let isRecording = false

export async function letRecord(allowsRecording: boolean): Promise<void> {
  isRecording = false
  await setMode({ allowsRecording })
  isRecording = allowsRecording
}

/** Does nothing during a recording, because an iPhone would stop the microphone. */
export async function letPlay(mode: Partial<AudioMode> = {}): Promise<void> {
  if (!isRecording) await setMode(mode)
}

/** On iPhones, recording is disabled unless `allowsRecording` is true. */
function setMode(mode: Partial<AudioMode>): Promise<void> {
  return setAudioModeAsync({ playsInSilentMode: true, ...mode })
}
