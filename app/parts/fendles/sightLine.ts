import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readSight } from '@fendles/client/reads/sharing/whoSees'
import type { MovedNote } from '@fendles/core/sharing/sight'
import { sightWording } from '@fendles/core/sharing/sightWording'
import { appLog } from '../../base/frame/appLog'
import { network } from '../../base/platform/network'

/**
 * "Elias can now see this note.", for after notes were put on other fendles. Null where nobody sees
 * more or less than before.
 */
export async function sightLine(
  client: LibraryClient,
  notes: readonly MovedNote[],
): Promise<string | null> {
  const { db, userId } = client
  if (userId === null) return null
  try {
    const sight = await readSight(db, { me: userId, change: { notes } })
    return sightWording(sight, { isOffline: !network.isOnline() })
  } catch (error) {
    // The notes have moved all the same, and that is told without it.
    appLog.error('filing.sight', { cause: String(error) })
    return null
  }
}
