import { type AudioMode, setAudioModeAsync } from 'expo-audio'

let isRecording = false

export async function letRecord(allowsRecording: boolean): Promise<void> {
  isRecording = false
  await setMode({ allowsRecording })
  isRecording = allowsRecording
}

/** Changes nothing while somebody records: an iPhone would take the microphone away. */
export async function letPlay(mode: Partial<AudioMode> = {}): Promise<void> {
  if (!isRecording) await setMode(mode)
}

/** What is left out counts as false on iPhones, which then refuse to record. */
function setMode(mode: Partial<AudioMode>): Promise<void> {
  return setAudioModeAsync({ playsInSilentMode: true, ...mode })
}
