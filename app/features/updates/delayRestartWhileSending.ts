import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { holdUpdateRestart } from '../../base/platform/updates/restartHold'

export const delayRestartWhileSending: UpkeepJob = ({ db, uploads }) => {
  let release: (() => void) | null = null
  function follow(): void {
    const isSending =
      uploads.getSnapshot().size > 0 || db.powersync.currentStatus.dataFlowStatus.uploading === true
    if (isSending) release ??= holdUpdateRestart()
    else releaseHold()
  }
  function releaseHold(): void {
    release?.()
    release = null
  }
  const stops = [
    uploads.subscribe(follow),
    db.powersync.registerListener({ statusChanged: follow }),
    releaseHold,
  ]
  follow()
  return () => {
    for (const stop of stops) stop()
  }
}
