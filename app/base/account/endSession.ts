import { showAlert } from '@fendles/design/menus/showAlert'
import { unfinishedClearing } from '../library/phoneRuntime'
import { askBeforeClosing } from './askBeforeClosing'
import { signOutEvenIfClosed } from './auth'
import { type Ending, signOutFailureWording } from './signOutFailureWording'

let isEnding = false

/** The import of the phone's calendar stops while this is true, because the person is waiting to be signed out. */
export const isSessionEnding = () => isEnding

export async function endSession(ending: Ending, steps: () => Promise<unknown>): Promise<boolean> {
  isEnding = true
  const stopAsking = askBeforeClosing()
  if (ending === 'clear') unfinishedClearing.begin()
  try {
    // An interrupted deletion doesn't sign out at the next start, so that the person sees if the account still exists.
    await (ending === 'delete' ? steps() : signOutEvenIfClosed(steps))
    return true
  } catch (error) {
    const wording = signOutFailureWording(ending, error)
    if (wording) showAlert({ title: wording.title, message: wording.body })
    return false
  } finally {
    isEnding = false
    stopAsking()
    unfinishedClearing.end()
  }
}
