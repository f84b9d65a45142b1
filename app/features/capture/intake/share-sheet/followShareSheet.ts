import { auth } from '@fendles/app/base/account/auth'
import { deviceToken } from '@fendles/app/base/account/deviceToken'
import { appLog } from '@fendles/app/base/frame/appLog'
import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { AppState } from 'react-native'
import { importSavedShares } from './importSavedShares'

/** Imports the notes that were saved in the share sheet, and keeps the sheet signed in to the person's account. */
export const followShareSheet: UpkeepJob = (client) => {
  function follow(): void {
    importSavedShares(client).catch((error) =>
      appLog.error('share_sheet.read', { cause: String(error) }),
    )
    void deviceToken?.keepFor(auth.getPerson()?.id ?? null)
  }
  follow()
  const returning = AppState.addEventListener('change', (state) => {
    if (state === 'active') follow()
  })
  return () => returning.remove()
}
