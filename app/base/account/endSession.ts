import { showAlert } from '@fendles/design/menus/showAlert'
import { type Ending, signOutFailureWords } from './signOutFailureWords'

/** Ends the session, and says so when that stops halfway. Gives whether it came to its end. */
export async function endSession(ending: Ending, steps: () => Promise<unknown>): Promise<boolean> {
  try {
    await steps()
    return true
  } catch (error) {
    const words = signOutFailureWords(ending, error)
    if (words) showAlert({ title: words.title, message: words.body })
    return false
  }
}
