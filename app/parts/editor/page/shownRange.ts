import { StateEffect, StateField } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'

type Shown = { start: number; end: number }

const mark = StateEffect.define<Shown>()

/** A range that the app wants to show to the person. It is highlighted for a moment. */
export const shownRange = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update(shown, { effects, docChanged }) {
    const asked = effects.find((effect) => effect.is(mark))
    if (!asked) return docChanged ? Decoration.none : shown
    const { start, end } = asked.value
    return start < end
      ? Decoration.set(Decoration.mark({ class: 'shown' }).range(start, end))
      : shown
  },
  provide: (field) => EditorView.decorations.from(field),
})

/** Scrolls to a range without moving the caret, which would open the keyboard. */
export function showRange(view: EditorView, { start, end }: Shown): void {
  const within = (offset: number) => Math.min(offset, view.state.doc.length)
  const range = { start: within(start), end: within(end) }
  // Leave some space above, because the preceding text gives the context.
  const yMargin = view.scrollDOM.clientHeight / 3
  view.dispatch({
    effects: [mark.of(range), EditorView.scrollIntoView(range.start, { y: 'start', yMargin })],
  })
}
