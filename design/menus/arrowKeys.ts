/**
 * Lets the arrow keys move between the buttons of a menu in browsers (`arrowKeys.web.ts`). Empty on
 * phones, which do this themselves.
 */
export const arrowKeys = {}
