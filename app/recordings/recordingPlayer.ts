import { appLog } from '../frame/appLog'
import { phoneClient } from '../library/phoneClient'
import { openSound } from '../platform/sound'
import { createRecordingPlayer } from './createRecordingPlayer'
import { soundAddress } from './soundAddress'

/** The one player of the app: whatever it plays, it goes on while the person walks through it. */
export const recordingPlayer = createRecordingPlayer({
  openSound,
  async findSound(recordingId) {
    try {
      return await soundAddress(phoneClient(), recordingId)
    } catch (error) {
      appLog.warn('recordings.find_sound', { recordingId, cause: String(error) })
      throw error
    }
  },
})
