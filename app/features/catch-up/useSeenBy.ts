import { idFrom } from '@fendles/core/ids/recordId'
import { useFendleSharing } from '../../parts/fendles/othersFendles'
import type { CatchUpCard } from './catchUpCards'

/** Says who sees the fendle that a note would go to: whoever says yes shows the note to them. */
export function useSeenBy(): (card: CatchUpCard) => string | null {
  const sharingOf = useFendleSharing()
  return ({ kind, act: { targetCategoryId } }) => {
    if (kind !== 'filing' || targetCategoryId === null) return null
    return sharingOf(idFrom(targetCategoryId))?.words ?? null
  }
}
