import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { AppState } from 'react-native'
import { appWasLeft } from './captureTiming'

/** A phone may pause an app that nobody looks at, so its measurements are told apart. */
export const noticeAppLeft: UpkeepJob = () => {
  const leaving = AppState.addEventListener('change', (state) => {
    if (state === 'background') appWasLeft()
  })
  return () => leaving.remove()
}
