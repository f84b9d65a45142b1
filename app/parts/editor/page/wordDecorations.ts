import { StateEffect, StateField } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'
import { linkAttributes } from './linkPresses'

/** Replaces all previous decorations. */
export const setWordDecorations = StateEffect.define<readonly WordDecoration[]>()

/** Highlights the dates and things that the note's text mentions. */
export const wordDecorations = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update(current, { changes, effects, state }) {
    let next = current.map(changes)
    for (const effect of effects) {
      if (!effect.is(setWordDecorations)) continue
      // Ignore decorations for an older text. The app will send new ones.
      const isLate = ({ from, to, value }: WordDecoration) => state.sliceDoc(from, to) !== value
      if (effect.value.some(isLate)) continue
      const marks = effect.value.map(({ look, id, from, to }) =>
        Decoration.mark({
          class: look,
          attributes: { ...linkAttributes(state), [`data-${look}`]: id },
        }).range(from, to),
      )
      next = Decoration.set(marks, true)
    }
    return next
  },
  provide: (field) => EditorView.decorations.from(field),
})
