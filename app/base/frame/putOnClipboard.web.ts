import { focusControl } from '@fendles/design/layers/returnFocus'
import { setStringAsync } from 'expo-clipboard'

/** Browsers only offer the clipboard on HTTPS. Elsewhere, the text is copied from a field that takes the focus and disappears. */
export async function putOnClipboard(text: string): Promise<void> {
  const focused = document.activeElement
  await setStringAsync(text)
  if (document.activeElement === document.body) focusControl(focused)
}
