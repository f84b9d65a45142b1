import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeSetRowState } from '@fendles/core/chat/changeSetRow'
import type { ProposedChanges } from '@fendles/core/wire/chat'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useState } from 'react'
import { useApplying } from '../../librarian/change-sets/applyActs'
import { applyingLabel } from '../../librarian/change-sets/applyOutcome'
import { useChangeSet } from '../../librarian/change-sets/changeSetReads'
import {
  type ReviewSubject,
  TidyUpReviewSheet,
} from '../../librarian/change-sets/review/TidyUpReviewSheet'
import { undoChangeSet } from '../../librarian/change-sets/undoChangeSet'

/** Changes that an answer suggests. They aren't made until the person accepts them. */
export function ChatChangeSetRow({ changeSet }: { changeSet: ProposedChanges }) {
  const { changeSetId, title } = changeSet
  const { data: detail } = useChangeSet(changeSetId)
  const applying = useApplying(changeSetId)
  const [isUndoing, setIsUndoing] = useState(false)
  const [review, setReview] = useState<ReviewSubject | null>(null)
  const doing = isUndoing ? 'Undoing…' : applying && applyingLabel(applying)
  const row = changeSetRowState({ proposed: changeSet, detail, doing })
  const openReview = () => setReview({ changeSetId, title })

  async function undo(): Promise<void> {
    setIsUndoing(true)
    const trouble = await undoAll(changeSetId)
    setIsUndoing(false)
    if (trouble) showMessage({ kind: 'failure', text: trouble })
  }
  const undoAction = row.canUndo ? { label: ACTION.undo, onPress: undo } : null
  return (
    <Card padding={0} testID="chat-proposed">
      <MessageLine
        kind="receipt"
        text={title}
        secondLine={row.detail}
        action={row.reviewable ? { label: 'Review', onPress: openReview } : undoAction}
        onOpen={row.reviewable ? openReview : undefined}
      />
      <TidyUpReviewSheet subject={review} onClose={() => setReview(null)} />
    </Card>
  )
}

/** Returns a message if not everything could be undone. */
async function undoAll(changeSetId: string): Promise<string | null> {
  try {
    const { kind } = await undoChangeSet(changeSetId)
    if (kind === 'succeeded' || kind === 'still_working') return null
    return kind === 'partial' ? SOME_STAY : FAILED.otherwise
  } catch (error) {
    return failureWording(error, FAILED)
  }
}

const SOME_STAY = failure({ verb: 'undo', object: 'all of it', detail: 'some has changed since' })
const FAILED = {
  offline: failure({ verb: 'undo', object: 'that', detail: 'it needs a connection' }),
  otherwise: failure({ verb: 'undo', object: 'that' }),
}
