import { isSessionEnding } from '@fendles/app/base/account/endSession'
import { appLog } from '@fendles/app/base/frame/appLog'
import { openPageOnce } from '@fendles/app/base/frame/navigation/openPage'
import type { ClosingStep, UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { incomingShares } from '@fendles/app/base/platform/share-sheet/incomingShare'

/** Opens what was shared if the app was closed before the share's own page had taken it in. */
export const openWaitingShare: UpkeepJob = () => {
  open().catch((error) => appLog.error('share.waiting', { cause: String(error) }))
  return () => {}
}

async function open(): Promise<void> {
  const latest = (await incomingShares.waiting()).at(-1)
  if (latest) openPageOnce({ pathname: '/share', params: { id: latest } })
}

/** Otherwise the next person who signs in would get them. */
export const removeWaitingShares: ClosingStep = async () => {
  // A library is also closed to open it again.
  if (!isSessionEnding()) return
  for (const id of await incomingShares.waiting()) await incomingShares.remove(id)
}
