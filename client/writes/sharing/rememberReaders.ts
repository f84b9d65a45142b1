import type { FendleId } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../../database/port'
import { KNOWN_READERS_PREFIX } from '../../reads/sharing/newReaders'
import { fendlesAboveSql } from '../../reads/sharing/sharedCopies'
import { placesNote } from '../notes/sendPresentPlaces'
import type { WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'

/** Whoever adds a note to another person's fendle reads who sees it, and later hears of newcomers. */
export const rememberReadersOfNotes: SettleStep = {
  async ended(tx, ops) {
    const fendleIds = ops
      .filter(placesNote)
      .flatMap((op) =>
        op.entity === 'item_category' ? [op.payload.categoryId] : op.payload.newValue,
      )
    if (fendleIds.length > 0) await rememberReaders(tx, [...new Set(fendleIds)])
  },
}

/** Home needn't tell of them any longer. */
export function markNewReadersSeen({ tx }: WriteContext, fendleId: FendleId): Promise<void> {
  return rememberReaders(tx, [fendleId])
}

async function rememberReaders(
  tx: LibraryTransaction,
  fendleIds: readonly FendleId[],
): Promise<void> {
  const others = Sql`SELECT value AS id FROM json_each(?)
    WHERE value IN (SELECT fendle_id FROM shared_fendle_copies)`
  await tx.execute(
    Sql`INSERT OR REPLACE INTO client_state (name, value)
    WITH RECURSIVE ${fendlesAboveSql(others)}
    SELECT ${quoteText(KNOWN_READERS_PREFIX)} || above.fendle, json_group_array(DISTINCT user_id)
    FROM above JOIN share_people p ON p.fendle_id = above.id GROUP BY above.fendle`,
    [JSON.stringify(fendleIds)],
  )
}
