import { appLog } from '@fendles/app/base/frame/appLog'
import { phoneClient } from '@fendles/app/base/library/phoneClient'
import { openSound } from '@fendles/app/base/platform/sound/sound'
import { createRecordingPlayer } from './createRecordingPlayer'
import { soundAddress } from './soundAddress'

/** The app's only player for voice recordings. It keeps playing while the person opens other screens. */
export const recordingPlayer = createRecordingPlayer({
  openSound,
  async findSound(recordingId, noteId) {
    try {
      return await soundAddress(phoneClient(), { id: recordingId, noteId })
    } catch (error) {
      appLog.warn('recordings.find_sound', { recordingId, cause: String(error) })
      throw error
    }
  },
})
