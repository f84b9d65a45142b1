import { type Range, StateEffect, StateField } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view'
import type { PhoneMessage, WordDecoration } from '@fendles/core/editor-messages/phoneMessages'

type Decorations = Extract<PhoneMessage, { type: 'decorations' }>
type Kind = Decorations['kind']

/** Each message replaces all decorations of its kind. */
export const setWordDecorations = StateEffect.define<Decorations>()

/** Mentioned things and dates, laid over the words they stand on. */
export const wordDecorations = StateField.define<Record<Kind, DecorationSet>>({
  create: () => ({ chip: Decoration.none, date: Decoration.none }),
  update(sets, { changes, effects, state, docChanged }) {
    let next = sets
    if (docChanged) next = { chip: sets.chip.map(changes), date: sets.date.map(changes) }
    for (const effect of effects) {
      if (!effect.is(setWordDecorations)) continue
      const { kind, specs } = effect.value
      // The app read its dates from words that are older, and soon sends them anew.
      const isLate = ({ from, to, value }: WordDecoration) => state.sliceDoc(from, to) !== value
      if (kind === 'date' && specs.some(isLate)) continue
      const marks = specs
        .filter(({ from, to }) => from < to && to <= state.doc.length)
        .map(
          ({ id, from, to }): Range<Decoration> =>
            Decoration.mark({ class: kind, attributes: { [`data-${kind}`]: id } }).range(from, to),
        )
      next = { ...next, [kind]: Decoration.set(marks, true) }
    }
    return next
  },
  provide: (field) => [
    EditorView.decorations.from(field, ({ chip }) => chip),
    EditorView.decorations.from(field, ({ date }) => date),
  ],
})
