import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryChange } from '@fendles/core/sharing/sight'
import { wouldSeeWording } from '@fendles/core/sharing/sightWording'
import { OTHERS_WOULD_SEE_CODE, type OthersWouldSee } from '@fendles/core/wire/othersWouldSee'
import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { AccountRows } from '../storage/accountRows'
import { hasShared, sightOf } from './whoSees'

type Planned = {
  /** The people whom the person was told of. */
  told: readonly AccountId[]
  /** Worked out only for who shares anything. */
  change(): LibraryChange | Promise<LibraryChange>
  status?: 409 | 422
}

/** Ends a request that would show something to people whom the person wasn't told of. */
export async function refuseUntold(
  c: Context,
  rows: AccountRows,
  { told, change, status = 409 }: Planned,
): Promise<void> {
  if (!hasShared(rows.db, rows.account)) return
  const { gained } = await sightOf(rows, await change())
  if (gained.every(({ userId }) => told.includes(userId))) return
  const refusal: OthersWouldSee = {
    error: OTHERS_WOULD_SEE_CODE,
    message: wouldSeeWording(gained),
    people: gained,
  }
  throw new HTTPException(status, { res: c.json(refusal, status) })
}
