import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { errorMessageOf } from '@fendles/app/base/frame/succeedsOrShowsError'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { ACTION } from '@fendles/core/wording/action'

type Change<Before> = {
  change(): Promise<Before>
  undo: ((before: Before) => Promise<unknown>) | null
  /** What was done: "Renamed to Trips". */
  did: string
}

/** If the change fails, shows the error's own message and returns false. */
export async function changeFendle<Before>({
  change,
  undo,
  did,
}: Change<Before>): Promise<boolean> {
  const takeBack = undo && ((before: Before) => tryOrOfferRetry(() => undo(before)))
  return (await changeWithMessage({ change, undo: takeBack, did, failed: null })) !== null
}

/** If `run` fails, shows the error, with a button to try again unless a rule refused the change. */
export async function tryOrOfferRetry(run: () => Promise<unknown>): Promise<void> {
  try {
    await run()
  } catch (error) {
    const canRetry = !(error instanceof FendleRuleError)
    const action = canRetry ? { label: ACTION.tryAgain, onPress: () => tryOrOfferRetry(run) } : null
    showMessage({ kind: 'failure', text: errorMessageOf(error), action })
  }
}
