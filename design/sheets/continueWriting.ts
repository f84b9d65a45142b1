import { isUsingKeyboard } from '../keyboard/isUsingKeyboard'
import { afterSheetDismissed } from './afterSheetDismissed'

/**
 * Call this when a sheet closes and the person goes on writing. With a keyboard, people type before the sheet is gone. On
 * phones, the keyboard would open too early, so wait until then.
 */
export function continueWriting(focusText: () => void): void {
  if (isUsingKeyboard()) focusText()
  else afterSheetDismissed(focusText)
}
