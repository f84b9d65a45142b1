import { isTextField } from '@fendles/design/keyboard/isTextField'
import type { MouseEvent } from 'react'

/** If the text lost the focus, the keyboard would close and the selection would no longer be highlighted. */
export const keepEditorFocus = {
  onMouseDown(event: MouseEvent) {
    if (!isTextField(event.target)) event.preventDefault()
  },
}
