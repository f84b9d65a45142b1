import { RESTORED_FACT } from '@fendles/client/library/serverHistory'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import type { UpkeepJob } from './createPhoneRuntime'
import { readFact, writeFact } from './libraryFacts'

const TEXT =
  'The server had lost some data, and this device has given it back. Check who can see what you share.'

/** Tells the person after this device has given back what the server had lost. */
export const tellRestored: UpkeepJob = (client) => {
  /** True at the start, and after the device has been giving data back. Otherwise, the fact needn't be read again. */
  let mayBeNews = true
  async function tell(): Promise<void> {
    const isGivingBack = client.status.getSnapshot().unsent.onlyHere > 0
    if (isGivingBack || !mayBeNews) {
      mayBeNews ||= isGivingBack
      return
    }
    mayBeNews = false
    if ((await readFact(RESTORED_FACT, client)) === null) return
    showMessage({ kind: 'failure', text: TEXT })
    await writeFact(RESTORED_FACT, null, client)
  }
  const check = () =>
    void tell().catch((error) => appLog.warn('library.restored', { cause: String(error) }))
  check()
  return client.status.subscribe(check)
}
