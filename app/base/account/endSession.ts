import { showAlert } from '@fendles/design/menus/showAlert'
import { type Ending, signOutFailureWording } from './signOutFailureWording'

let isEnding = false

/** Whether the person is just leaving. Long work would keep them waiting until all of it is sent. */
export const isSessionEnding = () => isEnding

/** Ends the session, and says so when that stops halfway. Gives whether it came to its end. */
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
