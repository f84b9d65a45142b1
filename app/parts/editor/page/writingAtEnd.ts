import { EditorView } from '@codemirror/view'
import { commonPrefix } from '@fendles/core/text-merge/diff/commonEnds'
import type * as Y from 'yjs'
import { lineBelow } from './codeBlocks'
import { type EarlierLetters, withEarlierLetters } from './earlierLetters'
import { offsetOf, placeAtEnd } from './notePlaces'

/** Lets people write on at the end of the note when they press below the text, or when the app asks for it. */
export function writingAtEnd(view: EditorView) {
  /** The end of the note when the person started there, and the text before it. */
  let start: { place: Y.RelativePosition; words: string } | null = null

  function begin(): void {
    view.dispatch(lineBelow(view.state))
    const words = view.state.sliceDoc()
    start = { place: placeAtEnd(view), words }
    view.dispatch({ selection: { anchor: words.length }, scrollIntoView: true })
    view.focus()
  }

  let pressed: EventTarget | null = null
  view.scrollDOM.addEventListener('mousedown', ({ target }) => {
    pressed = target
  })
  view.scrollDOM.addEventListener('click', (event) => {
    // A drag that selects text can also end with a click on this element, so check where the press began.
    if (event.target === pressed && isUnderWords(view, event)) begin()
  })

  return {
    begin,

    /** Adds letters that were typed in another field before the page got the focus. */
    addEarlierLetters(letters: EarlierLetters): void {
      const to = (start && offsetOf(view, start.place)) ?? view.state.doc.length
      const current = view.state.sliceDoc(0, to)
      const words = withEarlierLetters(start?.words ?? current, current, letters)
      const from = commonPrefix(current, words)
      const changes = view.state.changes({ from, to, insert: words.slice(from) })
      const selection = view.state.selection.map(changes, 1)
      // Without a user event. Otherwise, `keepFormatting` would escape the first "**" of "**plums**" if the rest is
      // already here.
      view.dispatch({ changes, selection })
    },
  }
}

/** Whether the empty space below the last line was tapped. Selecting text by dragging to there doesn't count. */
function isUnderWords(view: EditorView, { target, clientY }: MouseEvent): boolean {
  const { scrollDOM, contentDOM, documentTop, state } = view
  if (target !== contentDOM) return target === scrollDOM
  const { bottom } = view.lineBlockAt(state.doc.length)
  return state.selection.main.empty && clientY > documentTop + bottom
}

/** Keeps the end in sight when the app writes there, such as while the person dictates. */
export function followEnd(view: EditorView, write: () => void): void {
  const end = view.coordsAtPos(view.state.doc.length)
  const isInSight = end !== null && end.bottom <= view.scrollDOM.getBoundingClientRect().bottom
  const place = placeAtEnd(view)
  write()
  const { length } = view.state.doc
  if (!isInSight || offsetOf(view, place) === length) return
  view.dispatch({ effects: EditorView.scrollIntoView(length) })
}
