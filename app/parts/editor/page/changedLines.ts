import { StateEffect, StateField } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'
import type { ChangedLineMark } from '@fendles/core/editor-messages/phoneMessages'

/** Replaces all previous marks. */
export const setChangedLines = StateEffect.define<readonly ChangedLineMark[]>()

/** Draws a bar beside each line that others have changed since the person last saw the note. */
export const changedLines = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update(marks, { changes, effects, state: { doc } }) {
    let next = marks.map(changes)
    for (const effect of effects) {
      if (!effect.is(setChangedLines)) continue
      // The app may send the mark for a new line before it sends the line itself.
      const existing = effect.value.filter(({ line }) => line < doc.lines)
      next = Decoration.set(
        existing.map(({ line, color }) =>
          Decoration.line({
            class: 'changed',
            attributes: { style: `--writer: ${color}` },
          }).range(doc.line(line + 1).from),
        ),
        true,
      )
    }
    return next
  },
  provide: (field) => EditorView.decorations.from(field),
})
