import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { AppState } from 'react-native'
import { markAppLeft } from './captureTiming'

/**
 * Records when the app goes to the background. The phone may pause it there, so the measured time of a new note is
 * marked as unreliable.
 */
export const noticeAppLeft: UpkeepJob = () => {
  const leaving = AppState.addEventListener('change', (state) => {
    if (state === 'background') markAppLeft()
  })
  return () => leaving.remove()
}
