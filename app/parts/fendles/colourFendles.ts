import { createCompleteness } from '@fendles/client/database/completeness'
import {
  planTopFendleColours,
  settleFendleColours,
} from '@fendles/client/writes/fendles/fendleColours'
import { fendles } from '@fendles/core/schema/fendleTables'
import { appLog } from '../../base/frame/appLog'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'

/** Gives unused colours to top-level fendles that have none. */
export const colourFendles: UpkeepJob = (client) => {
  const { db } = client
  const completeness = createCompleteness(db)
  const settle = async () => {
    // Wait for the first download. Until then, a colour may seem unused because the fendle that has it is missing.
    if (!completeness.isComplete([fendles.name])) return
    if ((await planTopFendleColours(db)).length > 0) await client.write(settleFendleColours)
  }
  const settleNow = () =>
    void settle().catch((error) => appLog.error('fendles.colour', { cause: String(error) }))
  const stops = [db.onChange([fendles.name], settleNow), completeness.subscribe(settleNow)]
  settleNow()
  return () => {
    for (const stop of stops) stop()
  }
}
