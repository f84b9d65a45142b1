import { StateEffect, StateField } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'

/** Takes the place of all decorations before it. */
export const setWordDecorations = StateEffect.define<readonly WordDecoration[]>()

/** Dates and things, marked in the words that name them. */
export const wordDecorations = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update(shown, { changes, effects, state }) {
    let next = shown.map(changes)
    for (const effect of effects) {
      if (!effect.is(setWordDecorations)) continue
      // The app read them in words that are older, and soon sends them anew.
      const isLate = ({ from, to, value }: WordDecoration) => state.sliceDoc(from, to) !== value
      if (effect.value.some(isLate)) continue
      const marks = effect.value.map(({ look, id, from, to }) =>
        Decoration.mark({ class: look, attributes: { [`data-${look}`]: id } }).range(from, to),
      )
      next = Decoration.set(marks, true)
    }
    return next
  },
  provide: (field) => EditorView.decorations.from(field),
})
