import type { EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import { styledOn } from '@fendles/core/note-text/letters'
import { pressOn } from './linkPresses'
import { isInCode } from './noteBlocks'
import { wordDecorations } from './wordDecorations'

/**
 * Lets people open links, dates, things and files without a mouse: with Alt+Enter at the caret, or in text that can't be
 * edited, where Tab stops at them, with Enter.
 */
export function openWithKeys(view: EditorView, send: (message: PageMessage) => void): void {
  const open = (event: KeyboardEvent) => {
    const { key, altKey, target } = event
    if (key !== 'Enter' || !(target instanceof HTMLElement)) return
    // In a table, this is the editor of the cell.
    const editor = altKey && target.isContentEditable ? EditorView.findFromDOM(target) : null
    const message = editor ? pressAtCaret(editor.state) : pressOn(target, view)
    if (!message) return
    event.preventDefault()
    event.stopPropagation()
    send(message)
  }
  view.contentDOM.addEventListener('keydown', open, { capture: true })
}

/** What a press on the link, date or thing at the caret sends. The caret can also be directly before or after it. */
export function pressAtCaret(state: EditorState): PageMessage | null {
  const { from, to } = state.selection.main
  const line = state.doc.lineAt(from)
  const styled = isInCode(state, from) ? [] : styledOn(line.text)
  for (const words of styled) {
    const isAtCaret = line.from + words.from <= from && to <= line.from + words.to
    if (isAtCaret && 'href' in words) return { type: 'link-press', href: words.href }
  }
  let message: PageMessage | null = null
  // The editors of table cells don't have this field.
  state.field(wordDecorations, false)?.between(from, to, (at, _, { spec }) => {
    const thing = spec.attributes['data-thing']
    message = thing ? { type: 'thing-press', id: thing } : { type: 'date-press', at }
    return false
  })
  return message
}
