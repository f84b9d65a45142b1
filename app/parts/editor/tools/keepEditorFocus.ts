/** Spread it onto what is pressed while one writes. Only browsers take the focus away for a press. */
export const keepEditorFocus = {}
