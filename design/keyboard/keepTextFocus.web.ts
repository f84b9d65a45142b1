import type { MouseEvent } from 'react'
import { isTextField } from './isTextField'

/**
 * Properties for buttons that are pressed while writing. They keep the focus in the text, so that the keyboard stays
 * open and the selection stays highlighted.
 */
export const keepTextFocus = {
  onMouseDown(event: MouseEvent) {
    if (!isTextField(event.target)) event.preventDefault()
  },
}
