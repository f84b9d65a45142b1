import { StateEffect, StateField } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'
import type { ChangedLineMark } from '@fendles/core/editor-messages/phoneMessages'

/** Takes the place of all marks before it. */
export const setChangedLines = StateEffect.define<readonly ChangedLineMark[]>()

/** The lines that others changed, each beside a bar in the colour of whoever did. */
export const changedLines = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update(shown, { changes, effects, state: { doc } }) {
    let next = shown.map(changes)
    for (const effect of effects) {
      if (!effect.is(setChangedLines)) continue
      // The app may know of lines that come only with its next message.
      const here = effect.value.filter(({ line }) => line < doc.lines)
      next = Decoration.set(
        here.map(({ line, color }) =>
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
