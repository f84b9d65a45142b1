/**
 * Keeps the focus in the text: spread this onto buttons that are pressed while writing, or onto the
 * view around them. Empty on phones, because only browsers move the focus to a pressed button
 * (`keepTextFocus.web.ts`).
 */
export const keepTextFocus = {}
