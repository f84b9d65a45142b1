import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { LibraryReader } from '../../database/port'
import { fendleTreeRead } from '../fendles/fendleTree'
import { readOnce } from '../makeRead'
import { peopleExcept, viewersOfFendlesRead } from './people'

type Library = { db: LibraryReader; userId: AccountId | null }

/** False if the fendle isn't on this device, because then it isn't known who can see it. */
export async function isPrivateFendle(
  { db, userId }: Library,
  fendleId: FendleId,
): Promise<boolean> {
  const fendles = await readOnce(db, fendleTreeRead())
  const viewers = await readOnce(db, viewersOfFendlesRead([fendleId]))
  return fendles.some(({ id }) => id === fendleId) && peopleExcept(userId, viewers).length === 0
}
