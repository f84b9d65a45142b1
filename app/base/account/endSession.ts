import { showAlert } from '@fendles/design/menus/showAlert'
import { type Ending, signOutFailureWording } from './signOutFailureWording'

/** Ends the session, and says so when that stops halfway. Gives whether it came to its end. */
export async function endSession(ending: Ending, steps: () => Promise<unknown>): Promise<boolean> {
  try {
    await steps()
    return true
  } catch (error) {
    const wording = signOutFailureWording(ending, error)
    if (wording) showAlert({ title: wording.title, message: wording.body })
    return false
  }
}
