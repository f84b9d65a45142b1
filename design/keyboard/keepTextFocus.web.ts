import type { MouseEvent } from 'react'
import { isTextField } from './isTextField'

/** If the text lost the focus, the keyboard would close and the selection would no longer be highlighted. */
export const keepTextFocus = {
  onMouseDown(event: MouseEvent) {
    if (!isTextField(event.target)) event.preventDefault()
  },
}
