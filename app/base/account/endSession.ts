import { showAlert } from '@fendles/design/menus/showAlert'
import { type Ending, signOutFailureWording } from './signOutFailureWording'

let isEnding = false

/** Whether a sign-out is in progress. Long-running jobs should stop, because the person is waiting. */
export const isSessionEnding = () => isEnding

/** Runs the steps of a sign-out and shows a message if one fails. Returns whether all of them succeeded. */
export async function endSession(ending: Ending, steps: () => Promise<unknown>): Promise<boolean> {
  isEnding = true
  try {
    await steps()
    return true
  } catch (error) {
    const wording = signOutFailureWording(ending, error)
    if (wording) showAlert({ title: wording.title, message: wording.body })
    return false
  } finally {
    isEnding = false
  }
}
