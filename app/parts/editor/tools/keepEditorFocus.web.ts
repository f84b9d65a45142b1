import type { MouseEvent } from 'react'

/** Without the focus the words would lose their keyboard, and the selection its colour. */
export const keepEditorFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() }
