import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { isConnected } from '@fendles/client/library/statusStore'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import type { MovedNote } from '@fendles/core/sharing/accessChange'
import { accessWording } from '@fendles/core/sharing/accessWording'
import { appLog } from '../../base/frame/appLog'

/**
 * "Elias can now see this note." Shown after notes were filed. Null if nobody gained or lost access, or if that is
 * unknown.
 */
export async function accessLine(
  client: LibraryClient,
  notes: readonly MovedNote[],
): Promise<string | null> {
  try {
    const { db, userId, status } = client
    if (userId === null) return null
    const change = await readAccessChange(db, { me: userId, change: { notes } })
    return accessWording(change, { isOffline: !isConnected(status.getSnapshot()) })
  } catch (error) {
    // Callers then show a message that doesn't mention access.
    appLog.error('filing.sight', { cause: String(error) })
    return null
  }
}
