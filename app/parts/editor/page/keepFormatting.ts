import {
  EditorState,
  findClusterBreak,
  type Line,
  type Text,
  Transaction,
  type TransactionSpec,
} from '@codemirror/state'
import {
  areSameFormats,
  formatsAt,
  hasFormatting,
  isBlank,
  isLinkedAddress,
  type Letter,
  lettersOf,
  styledOn,
  withMarkersFor,
} from '@fendles/core/note-text/letters'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import type { StyledWords } from '@fendles/core/note-text/wordStyles'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import { leadingMarkersLength } from './caretAtText'
import { keepFences } from './codeBlocks'
import { wholeLinesIn } from './linesIn'
import {
  chosenFormats,
  type Formats,
  isTypingMarkdown,
  nextFormats,
  setNextFormats,
} from './nextFormats'
import { isInCode } from './noteBlocks'
import { shownStartOf } from './shownStartOf'
import { isDirectEdit, wholeChange } from './typedChange'
import { changesEscapes, unescapeTypedCode } from './typedEscapes'
import { escapeLinkToNowhere } from './typedLink'

/** Rewrites the hidden Markdown markers if an edit would otherwise change the formatting of other text. */
const rewriteMarkers = EditorState.transactionFilter.of((transaction) => {
  const { startState, docChanged } = transaction
  if (!docChanged || !isDirectEdit(transaction)) return transaction
  const change = wholeChange(transaction)
  const needsNoRewrite = () =>
    !changesEscapes(transaction, change) &&
    (onlyMovesFormats(transaction, change) || isTypingMarkdown(transaction))
  const unescaped = unescapeTypedCode(transaction, change)
  if (unescaped.length > 0) return [transaction, { changes: unescaped, sequential: true }]
  if (chosenFormats(startState) === null && needsNoRewrite()) {
    const escaped = escapeLinkToNowhere(transaction)
    return escaped.length > 0 ? [transaction, { changes: escaped, sequential: true }] : transaction
  }
  const { text, from } = startState.doc.lineAt(change.from)
  return text.startsWith('|') || (change.isSingle && isInCode(startState, from))
    ? transaction
    : rewrite(transaction, change)
})

/**
 * Handles edits of a selection that ends at the start of the next line. If whole lines were
 * selected, the next line stays as it is. If the edit joins the next line to the line above, the
 * hidden markers between them, such as `- `, are deleted.
 */
const keepNextLine = EditorState.transactionFilter.of((transaction) => {
  const { startState, newDoc, scrollIntoView } = transaction
  const { main } = startState.selection
  const { from, to, end, isSingle } = wholeChange(transaction)
  if (!isDirectEdit(transaction) || !isSingle || main.empty || to !== main.to) return transaction
  const lines = wholeLinesIn(startState, main)
  const next = startState.doc.lineAt(to)
  const isJoined = newDoc.lineAt(end).from < end && !isInCode(startState, to)
  let replaced = { from, to }
  if (lines) replaced = from === end ? lines : { from, to: lines.to - 1 }
  else if (to === next.from && from < next.from && isJoined) {
    replaced = { from, to: to + leadingMarkersLength(startState, next) }
  }
  replaced.from = Math.max(replaced.from, keptMarkersEnd(transaction, lines !== null))
  if (replaced.from === from && replaced.to === to) return transaction
  return {
    changes: { ...replaced, insert: newDoc.slice(from, end) },
    selection: { anchor: replaced.from + end - from },
    userEvent: transaction.annotation(Transaction.userEvent),
    scrollIntoView,
  }
})

/**
 * Returns where the markers end that stay when the text after them is replaced or deleted, such as the bullet of a list
 * item. Selecting the whole note and typing starts afresh, and deleting whole lines deletes their bullets too.
 */
function keptMarkersEnd(transaction: Transaction, areWholeLines: boolean): number {
  const { startState } = transaction
  const { from, to } = startState.selection.main
  const first = startState.doc.lineAt(from)
  const isDeleted = transaction.isUserEvent('delete') && !areWholeLines && to <= first.to
  const isAll = from === 0 && to === startState.doc.length
  if (isAll || !(isDeleted || transaction.isUserEvent('input.type'))) return 0
  const { item, quote, heading, length } = shownStartOf(startState, first)
  const end = first.from + (item || quote || heading ? length : 0)
  // Browsers sometimes replace only the visible text.
  const areKept = transaction.newDoc.sliceString(from, end) === startState.sliceDoc(from, end)
  return end < Math.min(to, first.to) && !areKept && !isInCode(startState, from) ? end : 0
}

export const keepFormatting = [nextFormats, rewriteMarkers, keepFences, keepNextLine]

type Change = ReturnType<typeof wholeChange>

/** Whether a change leaves all formatting as it is. This is true for nearly all changes. */
function onlyMovesFormats(
  { startState, newDoc, changes }: Transaction,
  { from, to, end }: Change,
): boolean {
  const [first, last] = [startState.doc.lineAt(from), startState.doc.lineAt(to)]
  if (!hasFormatting(first.text) && !hasFormatting(last.text)) {
    return [from, end].every((at) => staysFormatted(newDoc, newDoc.lineAt(at), { from, end }))
  }
  if (first.from !== last.from || newDoc.lines !== startState.doc.lines) return false
  if (hasFormatting(newDoc.sliceString(from, end))) return false
  const newStyled = styledOn(newDoc.lineAt(first.from).text)
  const styled = styledOn(first.text)
  const newOffset = (at: number, side: -1 | 1) => changes.mapPos(first.from + at, side) - first.from
  const isMoved = (words: StyledWords, next: StyledWords | undefined) =>
    next?.style === words.style &&
    next.from === newOffset(words.from, 1) &&
    next.wordsFrom === newOffset(words.wordsFrom, -1) &&
    next.wordsTo === newOffset(words.wordsTo, 1) &&
    next.to === newOffset(words.to, -1) &&
    (words.style !== 'link' || first.from + words.wordsTo !== to) &&
    // If an address changes, its link has to change too.
    !isLinkedAddress(first.text, words)
  return (
    newStyled.length === styled.length &&
    styled.every((words, index) => isMoved(words, newStyled[index]))
  )
}

/**
 * Beside other text, pasted words can lose their formatting: "**Yes.**" isn't bold directly before a letter. And signs
 * such as "==" can become markers when the text between them is deleted.
 */
function staysFormatted(doc: Text, line: Line, { from, end }: Pick<Change, 'from' | 'end'>) {
  const pasted = doc.sliceString(Math.max(line.from, from), Math.min(line.to, end))
  return hasFormatting(pasted)
    ? styledOn(pasted).length === styledOn(line.text).length
    : !hasFormatting(line.text)
}

function rewrite(transaction: Transaction, change: Change): TransactionSpec | TransactionSpec[] {
  const { startState, newDoc } = transaction
  // If the selection ended between hidden markers, CodeMirror doesn't know where the caret is after typing.
  const isCaretUnknown = !transaction.selection && transaction.isUserEvent('input.type')
  const head = isCaretUnknown ? change.end : transaction.newSelection.main.head
  const { first, last, rest, before, after, formats } = splitAtChange(transaction, change)
  let caret = head
  let formatsAtCaret: Formats = []
  let start = first.from
  let insert = ''
  const typed = newDoc.sliceString(change.from, change.end).split('\n')
  for (const [index, words] of typed.entries()) {
    const [isFirst, isLast] = [index === 0, index === typed.length - 1]
    const opening = isFirst ? first.text.slice(0, change.from - first.from) : ''
    const end = opening.length + words.length
    const letters = [
      ...withTyped(isFirst ? before : [], words, { at: opening.length, formats }),
      ...(isLast ? shifted(after, end - rest) : []),
    ]
    const newText = opening + words + (isLast ? last.text.slice(rest) : '')
    const line = withMarkersFor(newText, letters, { from: opening.length, to: end })
    if (start <= head && head <= start + newText.length) {
      const letter = letters.findLastIndex(({ to }) => to <= head - start)
      const at = lettersOf(line)[letter]?.to ?? 0
      caret = first.from + insert.length + at
      formatsAtCaret = withoutLink(formatsAt(line, at))
    }
    start += newText.length + 1
    insert += isLast ? line : `${line}\n`
  }
  // After cutting a bold word, for example, pasted text doesn't become bold.
  const isCut = formats.length > 0 && transaction.isUserEvent('delete.cut')
  const next = withoutLink(formats)
  const effects = setNextFormats.of(isCut || areSameFormats(next, formatsAtCaret) ? null : next)
  const needsNoRewrite = insert === newDoc.sliceString(first.from, newDoc.lineAt(change.end).to)
  if (needsNoRewrite) return [transaction, { effects }]
  const edits = shortestChange(startState.doc, { from: first.from, to: last.to, insert }, caret)
  const changes = startState.changes(edits)
  return {
    changes,
    selection: { anchor: Math.min(caret, changes.newLength) },
    effects: [...transaction.effects, effects],
    userEvent: transaction.annotation(Transaction.userEvent),
    scrollIntoView: transaction.scrollIntoView,
  }
}

/**
 * `before` and `after` are the visible characters on both sides of the change, and `formats` is the formatting of the
 * typed text. `rest` is where the unchanged part of the last line begins.
 */
function splitAtChange(transaction: Transaction, { from, to, end, isSingle }: Change) {
  const { doc } = transaction.startState
  const first = doc.lineAt(from)
  const last = doc.lineAt(to)
  const rest = to - last.from
  const letters = lettersOf(first.text)
  let before = letters.filter((letter) => letter.to <= from - first.from)
  let after = lettersOf(last.text).filter((letter) => letter.from >= rest)
  const replaced = letters.slice(before.length).find((letter) => first.from + letter.to <= to)
  // Typed text takes on the formatting of the first character that it replaces. If there are several changes, for
  // example moved lines, the text keeps its own formatting.
  const inherited = isSingle ? (replaced?.formats ?? formatsAt(first.text, from - first.from)) : []
  // If a link's last letters are selected, the first typed letter would be in the link, and the next ones after it.
  const endsLink =
    !transaction.startState.selection.main.empty &&
    transaction.isUserEvent('input.type') &&
    !formatsAt(last.text, rest).some(({ type }) => type === 'link')
  if (from < to && from === end && !replaced && first.from === last.from) {
    // Only invisible markers were deleted, so delete the character next to them instead.
    const isForward = transaction.isUserEvent('delete.forward')
    const [next, previous] = [after[0], before.at(-1)]
    if (!isForward && previous) {
      const start = findClusterBreak(first.text, previous.to, false)
      before = before.filter((letter) => letter.from < start)
    } else if (isForward && next) {
      const start = findClusterBreak(last.text, next.from)
      after = after.filter((letter) => letter.from >= start)
    }
  }
  // Partly bold text, for example, looks the same after cutting and pasting it, even if bold text is before it. And a
  // list pasted after a bold word stays plain.
  const pasted = transaction.newDoc.sliceString(from, end).split('\n')
  const isPastedWithFormats =
    transaction.isUserEvent('input.paste') && (pasted.length > 1 || pasted.some(hasFormatting))
  return {
    first,
    last,
    rest,
    before,
    after,
    // Formatted like the text above, tables and code that are pasted below it would only be text.
    formats:
      transaction.isUserEvent('input.paste.lines') || isPastedWithFormats
        ? []
        : ((from === end ? null : chosenFormats(transaction.startState)) ??
          (endsLink ? withoutLink(inherited) : inherited)),
  }
}

const shifted = (letters: readonly Letter[], by: number) =>
  letters.map((letter) => ({ ...letter, from: letter.from + by, to: letter.to + by }))

const withoutLink = (formats: Formats) => formats.filter(({ type }) => type !== 'link')

/**
 * Adds the typed text with its formatting. If the previous word has the same formatting, the spaces
 * between that word and the typed text get it too.
 */
function withTyped(
  before: readonly Letter[],
  words: string,
  { at, formats }: { at: number; formats: Formats },
): Letter[] {
  const { length } = at === 0 ? lineStartOf(words) : { length: 0 }
  const typed = shifted(lettersOf(words), at).map((letter) =>
    letter.from < length ? letter : { ...letter, formats: [...formats, ...letter.formats] },
  )
  const last = typed.every(isBlank) ? -1 : before.findLastIndex((letter) => !isBlank(letter))
  const commonFormats = formats.filter(({ type }) =>
    before[last]?.formats.some((format) => format.type === type),
  )
  const joined = before.map((letter, index) =>
    last >= 0 && index > last ? { ...letter, formats: commonFormats } : letter,
  )
  return [...joined, ...typed]
}

/** Longer changes aren't compared, because that would slow down typing. */
const MAX_COMPARED = 20_000

/**
 * Edits only what differs: if two people replaced the same markers at the same time, the merged text would contain them
 * twice.
 */
function shortestChange(doc: Text, change: TextEdit, caret: number) {
  const { from, to, insert } = change
  if (to - from + insert.length > MAX_COMPARED) return change
  return diffToEdits(doc.sliceString(from, to), insert, { caret: caret - from, join: false }).map(
    (edit) => ({
      from: from + edit.from,
      to: from + edit.to,
      insert: edit.insert,
    }),
  )
}
