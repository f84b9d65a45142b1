import { DAMAGED_FACT } from '@fendles/client/library/stored/migrateStoredFiles'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import type { UpkeepJob } from './createPhoneRuntime'
import { readFact, writeFact } from './libraryFacts'

const TEXT =
  'Part of what was saved on this phone could not be read. Check that your last changes are in your library.'

/** Tells the person if something stored on this phone couldn't be read. */
export const tellDamaged: UpkeepJob = (client) => {
  let isOver = false
  async function tell(): Promise<void> {
    if ((await readFact(DAMAGED_FACT, client)) === null || isOver) return
    showMessage({ kind: 'failure', text: TEXT })
    await writeFact(DAMAGED_FACT, null, client)
  }
  tell().catch((error) => appLog.warn('library.damaged', { cause: String(error) }))
  return () => {
    isOver = true
  }
}
