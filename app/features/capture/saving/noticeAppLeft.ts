import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { AppState } from 'react-native'
import { appWasLeft } from './captureTiming'

/**
 * Records when the app goes to the background, where the phone may pause it. The timing of a new note then says so.
 */
export const noticeAppLeft: UpkeepJob = () => {
  const leaving = AppState.addEventListener('change', (state) => {
    if (state === 'background') appWasLeft()
  })
  return () => leaving.remove()
}
