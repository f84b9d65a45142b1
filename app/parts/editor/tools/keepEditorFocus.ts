/**
 * Add these properties to buttons that are pressed while writing. Only needed in browsers, where pressing a button
 * takes the focus away.
 */
export const keepEditorFocus = {}
