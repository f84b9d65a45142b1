import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithUndo } from '@fendles/app/base/frame/changeWithUndo'
import { ownWording } from '@fendles/app/base/frame/succeedsOrTells'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { ACTION } from '@fendles/core/wording/action'

type Change<Before> = {
  /** Gives what the way back needs. */
  change(): Promise<Before>
  /** Null where there is no way back. */
  undo: ((before: Before) => Promise<unknown>) | null
  /** What was done: "Renamed to Trips". */
  did: string
}

/**
 * Changes something about fendles, says so and offers the way back. What can be done with them fails
 * with the sentence that the person reads. False where one did.
 */
export async function changeFendle<Before>({
  change,
  undo,
  did,
}: Change<Before>): Promise<boolean> {
  const takeBack = undo && ((before: Before) => tryUntilDone(() => undo(before)))
  return (await changeWithUndo({ change, undo: takeBack, did, failed: null })) !== null
}

/** A failure is told with the offer to try again, unless a rule would refuse it again. */
export async function tryUntilDone(run: () => Promise<unknown>): Promise<void> {
  try {
    await run()
  } catch (error) {
    const canChange = !(error instanceof FendleRuleError)
    const action = canChange ? { label: ACTION.tryAgain, onPress: () => tryUntilDone(run) } : null
    showMessage({ kind: 'failure', text: ownWording(error), action })
  }
}
