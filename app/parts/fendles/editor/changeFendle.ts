import { showMessage } from '@fendles/app/base/frame/appMessage'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { errorMessageOf } from '@fendles/app/base/frame/succeedsOrShowsError'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { ACTION } from '@fendles/core/wording/action'
import { announce } from '@fendles/design/messages/announce'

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
  const takeBack = (before: Before) =>
    tryOrOfferRetry(async () => {
      await undo?.(before)
      announce('Undone')
    })
  const options = { change, undo: undo && takeBack, undone: null, did, failed: null }
  return (await changeWithMessage(options)) !== null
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
