import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type PlaceChange, readSightChange } from '@fendles/client/reads/sharing/whoSees'
import { sightWording } from '@fendles/core/sharing/sightWording'
import { appLog } from '../../base/frame/appLog'
import { network } from '../../base/platform/network'

/**
 * "Elias can now see this note.", for after notes were put on other fendles. Null where nobody sees
 * more or less than before.
 */
export async function sightLine(
  client: LibraryClient,
  changes: readonly PlaceChange[],
): Promise<string | null> {
  const { db, userId } = client
  if (userId === null) return null
  try {
    const change = await readSightChange(db, { me: userId, changes })
    return sightWording(change, { isOffline: !network.isOnline() })
  } catch (error) {
    // The notes have moved all the same, and that is told without it.
    appLog.error('filing.sight', { cause: String(error) })
    return null
  }
}
