import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { AppState } from 'react-native'
import { markAppLeft } from './captureTiming'

/**
 * Records when the app goes to the background. The phone may pause it there, which makes saving a note seem slow in our
 * measurements.
 */
export const noticeAppLeft: UpkeepJob = () => {
  const leaving = AppState.addEventListener('change', (state) => {
    if (state === 'background') markAppLeft()
  })
  return () => leaving.remove()
}
