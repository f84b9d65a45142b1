import { type EditorState, StateEffect, StateField, type TransactionSpec } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import type { Range } from './looks'
import { MARKS, type MarkCommand } from './marks'

/** Signs without words between them, where the caret waits for what is typed next. */
type NextText = Range & { commands: readonly MarkCommand[] }

const setNextText = StateEffect.define<NextText>()

export const nextText = StateField.define<NextText | null>({
  create: () => null,
  update(next, { state, changes, docChanged, effects }) {
    for (const effect of effects) if (effect.is(setNextText)) return effect.value
    if (!next || !docChanged) return next
    const moved = { ...next, from: changes.mapPos(next.from, 1), to: changes.mapPos(next.to, -1) }
    return state.sliceDoc(moved.from, moved.to) === signsFor(next.commands) ? moved : null
  },
})

/** The looks that the next words get, when they differ from those around them. */
export function looksOfNextText(state: EditorState): readonly FormatCommand[] {
  return waitingAtCaret(state)?.commands ?? []
}

/** Gives the words that are typed next another look, or takes it from them again. */
export function toggleNextText(state: EditorState, command: MarkCommand): TransactionSpec {
  const { head } = state.selection.main
  const { from, to, commands } = waitingAtCaret(state) ?? { from: head, to: head, commands: [] }
  const isOn = commands.includes(command)
  const next = isOn ? commands.filter((other) => other !== command) : [...commands, command]
  const insert = signsFor(next)
  return {
    changes: { from, to, insert },
    selection: { anchor: from + openingSigns(next).length },
    effects: setNextText.of({ from, to: from + insert.length, commands: next }),
    userEvent: 'input.format',
  }
}

/** Signs must touch their words, so spaces and punctuation before these stay outside. */
export function typeBeforeNextText(
  { state, dispatch }: EditorView,
  _from: number,
  _to: number,
  text: string,
): boolean {
  const next = waitingAtCaret(state)
  if (!next || !/^[\s\p{P}\p{S}]+$/u.test(text)) return false
  dispatch({ changes: { from: next.from, insert: text }, userEvent: 'input.type' })
  return true
}

/** Signs that the caret has left without writing between them. */
export function unusedSigns(state: EditorState): Range | null {
  const next = state.field(nextText)
  return next && next.from < next.to && !waitingAtCaret(state) ? next : null
}

function waitingAtCaret(state: EditorState): NextText | null {
  const next = state.field(nextText)
  const { empty, head } = state.selection.main
  return next && empty && head === next.from + openingSigns(next.commands).length ? next : null
}

const openingSigns = (commands: readonly MarkCommand[]) =>
  commands.map((command) => MARKS[command].open).join('')

const signsFor = (commands: readonly MarkCommand[]) =>
  openingSigns(commands) +
  commands
    .map((command) => MARKS[command].close)
    .toReversed()
    .join('')
