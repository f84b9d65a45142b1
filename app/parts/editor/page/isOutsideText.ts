import type { EditorView } from '@codemirror/view'

/** Whether the focus is in the title or a table cell, where the app's format buttons have no effect. */
export function isOutsideText({ contentDOM }: EditorView): boolean {
  const { activeElement } = document
  const isField = activeElement instanceof HTMLElement && activeElement.isContentEditable
  return isField && activeElement !== contentDOM
}
