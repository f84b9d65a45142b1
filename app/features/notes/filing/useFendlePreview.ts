import { useRead } from '@fendles/app/base/library/useRead'
import { useFendleCounts } from '@fendles/app/parts/fendles/fendleReads'
import { useOthersFendleCounts } from '@fendles/app/parts/fendles/othersFendles'
import { fendlePreviewNotesRead } from '@fendles/client/reads/fendles/fendlePreview'
import type { FendleId } from '@fendles/core/ids/recordId'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'

/** Two rows of three. */
export const MAX_PREVIEW_NOTES = 6

export type FendlePreview = ReturnType<typeof useFendlePreview>

export function useFendlePreview(fendleId: FendleId | null) {
  const read = fendleId === null ? null : fendlePreviewNotesRead(fendleId, MAX_PREVIEW_NOTES)
  const { data: notes, isFetched, isError } = useRead(read)
  const counts = useFendleCounts()
  const others = useOthersFendleCounts()
  const isRead = isError || (isFetched && (counts.isFetched || counts.isError))
  const takesLong = useReadWait(read !== null && !isRead)
  return {
    notes,
    noteCount: fendleId === null ? undefined : (counts.data.get(fendleId) ?? others.get(fendleId)),
    isError,
    takesLong,
    /** There is something to show, even if it is only a placeholder because loading is slow. */
    canShow: isRead || takesLong,
  }
}
