import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { viewersOfFendlesRead } from '@fendles/client/reads/sharing/people'
import type { FendleId } from '@fendles/core/ids/recordId'
import { dedupePeople } from '@fendles/core/sharing/people'
import { fendleSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'

/** Who will see a new note on these fendles after it has been saved. */
export function useSharingOfFendles(fendleIds: readonly FendleId[]): SharingLine | null {
  const { userId } = useClient()
  const { data: viewers } = useRead(fendleIds.length > 0 ? viewersOfFendlesRead(fendleIds) : null)
  return fendleSharingLine(dedupePeople(viewers), userId)
}
