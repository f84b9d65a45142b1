import { failureWording } from '@fendles/app/base/api/failureWording'
import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { askDecision } from '@fendles/app/base/frame/askDecision'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import {
  type UndoOutcome,
  undoChangeSet,
} from '@fendles/app/parts/librarian/change-sets/undoChangeSet'
import { ACTION } from '@fendles/core/wording/action'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

const QUESTION = decision({
  question: 'Put these changes back',
  body: "Your fendles return to how they were before the Librarian's last run. No notes are deleted either way.",
  confirm: 'Put it back',
  cancel: 'Keep',
})

export function confirmUndoRun(changeSetId: string): void {
  askDecision(QUESTION, () => void undoRun(changeSetId))
}

const FAILED = {
  offline: failure({ verb: 'put', object: 'that back', detail: 'it needs a connection' }),
  otherwise: failure({ verb: 'put', object: 'that back yet', detail: 'still being applied' }),
}

async function undoRun(changeSetId: string): Promise<void> {
  try {
    showMessage(outcomeMessage(await undoChangeSet(changeSetId)))
  } catch (error) {
    // The person decided against the undo, because it would have let other people see more.
    if (error instanceof KeptPrivateError) return
    appLog.error('librarian_undo_failed', { err: String(error) })
    const action = { label: ACTION.tryAgain, onPress: () => undoRun(changeSetId) }
    showMessage({ kind: 'failure', text: failureWording(error, FAILED), action })
  }
}

function outcomeMessage({ kind, undone, failed }: UndoOutcome) {
  if (kind === 'still_working') {
    return { kind: 'receipt', text: 'Still putting things back' } as const
  }
  if (failed.length === 0) {
    const text = receipt({ did: 'Put back', count: { n: undone, noun: 'change' } })
    return { kind: 'receipt', text } as const
  }
  const object = `${failed.length} of ${undone + failed.length}`
  const text =
    undone === 0
      ? failure({ verb: 'put', object: 'these back' })
      : failure({ verb: 'put back', object, detail: 'the rest are back' })
  return { kind: 'failure', text } as const
}
