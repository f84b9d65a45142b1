import { type ChangeSpec, EditorState } from '@codemirror/state'
import { lineStartOf } from './lineStart'
import { styledWordsOf } from './wordStyles'

type HeldSpaces = { from: number; to: number; signsTo: number }

/**
 * The spaces at the caret that are typed after styled words, before the signs that end these. No
 * Markdown reads so, but while one writes on, the words are to keep their look.
 */
export function heldSpaces({ doc, selection }: EditorState): HeldSpaces | null {
  const { head, empty } = selection.main
  if (!empty) return null
  const line = doc.lineAt(head)
  const at = head - line.from
  const spaces = /\S( +)$/.exec(line.text.slice(0, at))?.[1]
  const signs = /^[*+~=]+/.exec(line.text.slice(at))?.[0]
  if (!spaces || !signs) return null
  const { length } = lineStartOf(line.text)
  const held = { from: head - spaces.length, to: head, signsTo: head + signs.length }
  const text =
    doc.sliceString(line.from + length, held.from) + lettersFor(held) + line.text.slice(at)
  const isEnd = styledWordsOf(text).some(({ wordsTo }) => wordsTo === at - length)
  return isEnd ? held : null
}

/** Read in the place of spaces, they don't end the words before. */
export function lettersFor({ from, to }: { from: number; to: number }): string {
  return 'x'.repeat(to - from)
}

/** Puts the spaces where Markdown wants them, after the signs. */
export function releaseSpaces(state: EditorState): ChangeSpec[] {
  const held = heldSpaces(state)
  if (!held) return []
  const { from, to, signsTo } = held
  return [
    { from, to },
    { from: signsTo, insert: state.sliceDoc(from, to) },
  ]
}

/** Leaves no held spaces behind when the caret goes elsewhere. */
export const spacesAfterSigns = EditorState.transactionFilter.of((transaction) => {
  const { selection, docChanged, startState } = transaction
  if (!selection || docChanged || selection.eq(startState.selection)) return transaction
  const changes = releaseSpaces(startState)
  return changes.length > 0 ? [transaction, { changes }] : transaction
})
