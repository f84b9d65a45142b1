/**
 * Add these properties to buttons that are pressed while writing, or to the view around them. Only needed in browsers,
 * where pressing anything takes the focus away from the text.
 */
export const keepTextFocus = {}
