import type { UpkeepJob } from '../library/createPhoneRuntime'
import { keepAppFiles } from '../platform/offlineStart'

/** Waits for the whole library: its first download needs the browser's few connections more. */
export const keepAppForOffline: UpkeepJob = ({ status }) => {
  let isKept = false
  function check(): void {
    if (isKept || !status.getSnapshot().firstLoadComplete) return
    isKept = true
    keepAppFiles()
  }
  const stopListening = status.subscribe(check)
  check()
  return stopListening
}
