import type { MouseEvent } from 'react'

/** If the editor lost the focus, the keyboard would close and the selection would no longer be highlighted. */
export const keepEditorFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() }
