import type { MouseEvent } from 'react'
import { isTextField } from './isTextField'

/**
 * Keeps the focus in the text while a button is pressed, so that the keyboard stays open and the selection stays
 * highlighted.
 */
export const keepTextFocus = {
  onMouseDown(event: MouseEvent) {
    if (!isTextField(event.target)) event.preventDefault()
  },
}
