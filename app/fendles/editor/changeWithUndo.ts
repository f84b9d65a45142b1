import { ACTION } from '@fendles/core/wording/action'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage } from '../../frame/appMessage'

type Change<Before> = {
  /** Gives what the way back needs. */
  change(): Promise<Before>
  /** Null where there is no way back. */
  undo: ((before: Before) => Promise<unknown>) | null
  /** What was done: "Renamed to Trips". */
  did: string
}

/** Makes a change, says so and offers the way back. False where it was refused, which is told too. */
export async function changeWithUndo<Before>(asked: Change<Before>): Promise<boolean> {
  const { change, undo, did } = asked
  let before: Before
  try {
    before = await change()
  } catch (error) {
    showMessage({ kind: 'failure', text: wordsOf(error) })
    return false
  }
  const action = undo && {
    label: ACTION.undo,
    onPress: () => tryUntilDone(() => undo(before)),
  }
  showMessage({ kind: 'receipt', text: receipt({ did }), action })
  return true
}

/** A failure is told with the offer to try again. */
export async function tryUntilDone(run: () => Promise<unknown>): Promise<void> {
  try {
    await run()
  } catch (error) {
    const action = { label: ACTION.tryAgain, onPress: () => tryUntilDone(run) }
    showMessage({ kind: 'failure', text: wordsOf(error), action })
  }
}

/** What can be done with fendles fails with the sentence that the person reads. */
function wordsOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}
