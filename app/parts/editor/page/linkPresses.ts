import type { EditorState, Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'

/** Moving further than this during a press selects text instead. In pixels. */
const MAX_PRESS_TRAVEL = 10

const PRESSABLE = '[data-href], [data-date], [data-thing]'
/** Pressing these elements doesn't move the caret, even while somebody is writing. */
const ALWAYS_PRESSABLE = '.file-in-words, .table [data-href]'

/** Tells the app when a link, a date or a thing in the text is pressed. */
export function linkPresses(send: (message: PageMessage) => void): Extension {
  const pressableAt = ({ target }: MouseEvent) =>
    target instanceof Element ? target.closest<HTMLElement>(PRESSABLE) : null
  let down = { x: 0, y: 0 }
  // Following a link while reading must not focus the editor, because that would open the keyboard.
  const pressDown = (event: MouseEvent, view: EditorView) => {
    down = { x: event.clientX, y: event.clientY }
    const pressed = event.button === 0 ? pressableAt(event) : null
    return pressed !== null && (!view.hasFocus || pressed.matches(ALWAYS_PRESSABLE))
  }
  const press = (event: MouseEvent, view: EditorView) => {
    const pressed = pressableAt(event)
    // Moving slightly while pressing can select a character. That still counts as pressing the link.
    const travel = Math.hypot(event.clientX - down.x, event.clientY - down.y)
    const isSelecting = travel > MAX_PRESS_TRAVEL || event.detail > 1 || event.shiftKey
    const hasSelected = isSelecting && !view.state.selection.main.empty
    if (hasSelected && !pressed?.matches(ALWAYS_PRESSABLE)) return false
    const message = pressed && pressOn(pressed, view)
    // While somebody is writing, dates and things behave like other text.
    if (!message || (view.hasFocus && message.type !== 'link-press')) return false
    send(message)
    return true
  }
  return EditorView.domEventHandlers({ mousedown: pressDown, click: press })
}

/** What a press on an element sends. Null if there is nothing to open. */
export function pressOn(element: HTMLElement, view: EditorView): PageMessage | null {
  const { href, date, thing } = element.dataset
  if (href) return { type: 'link-press', href }
  if (date !== undefined) return { type: 'date-press', at: view.posAtDOM(element) }
  return thing === undefined ? null : { type: 'thing-press', id: thing }
}

/**
 * The attributes of a pressable element. Text that can't be edited has no caret, so Tab stops at the element. In other
 * text, the element would take the focus away from the caret.
 */
export const linkAttributes = ({ readOnly }: EditorState) => ({
  role: 'link',
  ...(readOnly && { tabindex: '0' }),
})

/**
 * Opens the menu of a link. Returns false for other targets. Links to files and notes have none, because they can't be
 * shared.
 */
export function holdLink(
  target: EventTarget | null,
  send: (message: PageMessage) => void,
): boolean {
  const link = target instanceof Element ? target.closest<HTMLElement>('[data-href]') : null
  const href = link?.dataset.href
  if (!href || href.startsWith('fendles:')) return false
  send({ type: 'link-hold', href })
  return true
}
