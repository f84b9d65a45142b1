import type { ChangeSetSummary } from '@fendles/core/wire/librarian'
import { newShape } from '@fendles/core/wording/newShape'
import { openNewShape } from '../../base/frame/navigation/openNewShape'
import { WaitingCard } from './suggestions/WaitingCard'

/** A card that opens the Librarian's plan for a new set of fendles. */
export function PlannedShape({ plan }: { plan: ChangeSetSummary }) {
  const { id, actionCount, openActionCount } = plan
  const open = openActionCount ?? actionCount
  const { homeDetail, homeDetailRest } = newShape.prose
  const detail = open < actionCount ? homeDetailRest(open) : homeDetail(actionCount)
  return (
    <WaitingCard
      row={{ title: newShape.title, detail, count: null }}
      action={newShape.homeAction}
      onPress={() => openNewShape(id)}
      testID="planned-shape"
    />
  )
}
