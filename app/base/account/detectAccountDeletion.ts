import { createCompleteness } from '@fendles/client/database/completeness'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { appLog } from '../frame/appLog'
import type { UpkeepJob } from '../library/createPhoneRuntime'
import { auth } from './auth'

/** The Inbox fendle can't be deleted. So if no fendle is left, the account may have been deleted on another device. */
export const detectAccountDeletion: UpkeepJob = ({ db }) => {
  const completeness = createCompleteness(db)
  async function checkFendles(): Promise<void> {
    // Until the fendles are downloaded, there are none either.
    if (!completeness.isComplete([fendles.name])) return
    const fendle = await db.get(Sql`SELECT 1 AS found FROM categories LIMIT 1`)
    if (fendle === null) await auth.checkSession()
  }
  return db.onChange([fendles.name], () => {
    checkFendles().catch((error) =>
      appLog.warn('account.notice_deletion', { cause: String(error) }),
    )
  })
}
