import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryChange } from '@fendles/core/sharing/accessChange'
import { wouldSeeWording } from '@fendles/core/sharing/accessWording'
import { OTHERS_WOULD_SEE_CODE, type OthersWouldSee } from '@fendles/core/wire/othersWouldSee'
import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { AccountRows } from '../storage/accountRows'
import { hasShared, readAccessChange } from './whoSees'

type Planned = {
  /** The person already knows that these people will get access. */
  told: readonly AccountId[]
  /** Previews the change. Not called if nothing was ever shared by or with this account. */
  change(): LibraryChange | Promise<LibraryChange>
  status?: 409 | 422
}

export async function refuseIfOthersWouldSee(
  c: Context,
  rows: AccountRows,
  { told, change, status = 409 }: Planned,
): Promise<void> {
  if (!hasShared(rows.db, rows.account)) return
  const { gained } = await readAccessChange(rows, await change())
  if (gained.every(({ userId }) => told.includes(userId))) return
  const refusal: OthersWouldSee = {
    error: OTHERS_WOULD_SEE_CODE,
    message: wouldSeeWording(gained),
    people: gained,
  }
  throw new HTTPException(status, { res: c.json(refusal, status) })
}
