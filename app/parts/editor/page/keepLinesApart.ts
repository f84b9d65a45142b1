import {
  type ChangeDesc,
  ChangeSet,
  EditorState,
  MapMode,
  StateEffect,
  StateField,
  type Text,
  type Transaction,
  type TransactionSpec,
} from '@codemirror/state'
import { type LineEffect, lineEffectsIn } from '@fendles/core/note-text/lineEffects'
import { separatingEdits } from '@fendles/core/note-text/separateLines'
import { applyTextEdits } from '@fendles/core/text-merge/textEdits'
import { codeAround } from './landmarks'
import { isInBlock, type Passage, passageAround } from './noteBlocks'
import type { Range } from './styledParts'
import { mayAdaptText, wholeChange } from './typedChange'

/** An escape or a line break that keeps lines apart, and the text that was there before. */
type Separator = Range & { original: string }

const setSeparators = StateEffect.define<readonly Separator[]>()

/** The separators added while the note was open. Each is removed again when it is no longer needed. */
const separators = StateField.define<readonly Separator[]>({
  create: () => [],
  update(before, { changes, docChanged, effects, newDoc }) {
    const next = effects.find((effect) => effect.is(setSeparators))
    return next?.value ?? (docChanged ? moved(before, changes, newDoc) : before)
  },
})

/** Leaves out separators that were deleted, and empty lines in which somebody has written. */
function moved(all: readonly Separator[], changes: ChangeDesc, doc: Text): readonly Separator[] {
  return all.flatMap((separator) => {
    const from = changes.mapPos(separator.from, 1, MapMode.TrackAfter)
    const to = changes.mapPos(separator.to, -1, MapMode.TrackBefore)
    if (from === null || to === null || to - from !== separator.to - separator.from) return []
    const line = doc.lineAt(to)
    const isWritten = from < line.from && to < line.to
    return isWritten ? [] : [{ from, to, original: separator.original }]
  })
}

/**
 * Keeps lines that are typed, pasted or deleted from changing how others look. In Markdown, dashes below text make it a
 * heading, for example. Text that was stored like that stays as it is.
 */
const addSeparators = EditorState.transactionFilter.of((transaction) => {
  const separating = mayAdaptText(transaction) ? separate(transaction) : null
  if (!separating) return transaction
  const deleting = deleteAcrossGap(transaction, separating.changes)
  return deleting ? transaction.startState.update(deleting) : [transaction, separating]
})

export const keepLinesApart = [separators, addSeparators]

const ITEM = '(?:[-+*]|\\d{1,9}[.)])(?:[ \\t]|$)'

/** Nearly all lines that people type don't match, and aren't parsed. */
const MAY_AFFECT_LINES = new RegExp(
  [
    ' {4}|\\t',
    '^(?:[ \\t]*(?:[-+*>]|\\d{1,9}[.)])){0,30}[ \\t]*(?:[-=]+[ \\t]*$|#+$|<(?:[a-z!?/]|$)|\\[.*\\]:|`{3}|~{3}|\\d{4,9}[.)])',
    // Text directly below a list item, quote or table.
    `^[ \\t]*(?:>|\\||${ITEM}).*\\n[ \\t>]*(?!>|\\||${ITEM})\\S`,
    // A nested item below one with two spaces after its marker.
    `^[ \\t>]*${ITEM} .*\\n[ \\t>]+${ITEM}`,
    // Indented text below a list item.
    `^[ \\t>]*${ITEM}.*\\n(?:[ \\t]*\\n)*[ \\t]+(?!${ITEM})\\S`,
    // A number that is only a list item if there is no text above it.
    `^(?![ \\t>]*${ITEM}).*\\n[ \\t>]*(?!1[.)] )${ITEM}(?<!-.)`,
    '>[ \\t]*(?!1[.)] )\\d{1,9}[.)]',
    // A table directly below text.
    '\\S.*\\n\\|.*\\|',
  ].join('|'),
  'im',
)

/** Enough for a paragraph, and few enough not to slow down typing. */
const MAX_PARAGRAPH_LINES = 50
const MAX_PARAGRAPH_LENGTH = 10_000

/** The changed lines, the one above and the next paragraph. */
function linesAround(transaction: Transaction): Range {
  const { newDoc } = transaction
  const { from, end } = wholeChange(transaction)
  const above = Math.max(0, newDoc.lineAt(from).from - 1)
  let last = newDoc.lineAt(end)
  let hasText = false
  for (let count = 0; last.number < newDoc.lines && count < MAX_PARAGRAPH_LINES; count++) {
    if (last.from - end > MAX_PARAGRAPH_LENGTH) break
    last = newDoc.line(last.number + 1)
    if (last.text.trim() !== '') hasText = true
    else if (hasText) break
  }
  return { from: newDoc.lineAt(above).from, to: last.to }
}

/**
 * Backspace and Delete can't remove an empty line that is needed. At the edge of a text line, they join the text on both
 * sides. Beside a table, they go to the empty line, where the next press selects the table. Null if the change isn't
 * such a deletion.
 */
function deleteAcrossGap(transaction: Transaction, separating: ChangeSet): TransactionSpec | null {
  const { startState, newDoc, scrollIntoView } = transaction
  const { doc, selection } = startState
  const { head, empty } = selection.main
  const { text, number } = doc.lineAt(head)
  const isUndone = transaction.isUserEvent('delete') && separating.apply(newDoc).eq(doc)
  if (!isUndone || !empty) return null
  const { from, to } = wholeChange(transaction)
  const isBackward = from < head
  if (text.trim() === '') return isBackward ? null : { selection }
  const [gap, other] = [1, 2].map((step) => doc.line(number + (isBackward ? -step : step)))
  if (!gap || !other) return null
  if (isInBlock(startState, other.to, ['Table']))
    return { selection: { anchor: gap.to }, scrollIntoView, userEvent: 'select' }
  const changes = isBackward ? { from: other.to, to } : { from, to: other.from }
  return { changes, selection: { anchor: changes.from }, scrollIntoView, userEvent: 'delete' }
}

/** Adds missing separators to the lines around a change and removes those that aren't needed any more. */
function separate(
  transaction: Transaction,
): { changes: ChangeSet; effects: StateEffect<unknown>; sequential: true } | null {
  const { startState, newDoc } = transaction
  const near = linesAround(transaction)
  const { from: firstChanged, end } = wholeChange(transaction)
  const changed = { from: newDoc.lineAt(firstChanged).from, to: newDoc.lineAt(end).to }
  const all = moved(startState.field(separators), transaction.changes, newDoc)
  const nearby = all.filter(({ from, to }) => changed.from - 1 <= to && from <= changed.to)
  if (nearby.length === 0 && !MAY_AFFECT_LINES.test(newDoc.sliceString(near.from, near.to)))
    return null

  const passage = passageAround(transaction.state, near.from, near.to)
  const { start, text } = passage
  const present = nearby.filter(({ from, to }) => start <= from && to <= start + text.length)
  const removals = present.map(({ from, to, original }) => ({ from, to, insert: original }))
  const inPassage = removals.map((edit) => ({
    ...edit,
    from: edit.from - start,
    to: edit.to - start,
  }))
  // Removes all separators, to find out which ones the text needs.
  const toBare = ChangeSet.of(inPassage, text.length)
  const toNote = toBare.invertedDesc
  const needed = separatingEdits(
    applyTextEdits(text, inPassage),
    meantEffects(transaction, passage, (at) => start + toNote.mapPos(at, 1)),
  )
  const edits = needed.map(({ from, to, insert }) => ({
    from: start + toNote.mapPos(from, from < to ? 1 : -1),
    to: start + toNote.mapPos(to, -1),
    insert,
  }))
  const isPresent = (edit: (typeof edits)[number]) =>
    present.some(
      ({ from, to }) => edit.from === from && newDoc.sliceString(from, to) === edit.insert,
    )
  const added = edits.filter((edit) => !isPresent(edit))
  const unneeded = removals.filter(
    ({ from, to }) =>
      !edits.some((edit) => edit.from === from && edit.insert === newDoc.sliceString(from, to)),
  )
  if (added.length + unneeded.length === 0) return null
  const changes = ChangeSet.of([...added, ...unneeded], newDoc.length)
  const next = changes.apply(newDoc)
  const others = [
    ...moved(all, changes, next),
    ...added.map(({ from, to, insert }) => {
      const at = changes.mapPos(from, -1)
      return { from: at, to: at + insert.length, original: newDoc.sliceString(from, to) }
    }),
  ]
  others.sort((a, b) => a.from - b.from)
  return { changes, effects: setSeparators.of(others), sequential: true }
}

/**
 * Whether an effect of one line on others existed before the change, or was made on purpose. For example, text directly
 * below a list item becomes part of it ("attached"), and dashes make the text above them a heading ("underline").
 */
function meantEffects(
  transaction: Transaction,
  { start, text }: Passage,
  inNote: (at: number) => number,
): (effect: LineEffect) => boolean {
  const { startState, state, changes, newDoc } = transaction
  const { from, end } = wholeChange(transaction)
  const inNoteBefore = (at: number) => changes.invertedDesc.mapPos(at, 1)
  const lineBefore = (at: number) => startState.doc.lineAt(inNoteBefore(at)).from
  let effectsBefore: Set<string> | null = null
  const existed = (kind: string, at: number) => {
    if (!effectsBefore) {
      const old = passageAround(startState, inNoteBefore(start), inNoteBefore(start + text.length))
      const effects = lineEffectsIn(old.text)
      effectsBefore = new Set(effects.map(({ kind, line }) => `${kind} ${old.start + line}`))
    }
    return effectsBefore.has(`${kind} ${lineBefore(at)}`)
  }
  return ({ kind, line: bareLine, block }) => {
    const line = newDoc.lineAt(inNote(bareLine))
    const at = line.from
    const isChanged = from <= line.to && at <= end
    switch (kind) {
      case 'fence':
      case 'closed-fence': {
        const old = codeAround(startState, lineBefore(at))
        const wasFence = old?.open === lineBefore(at)
        const blockEnd = inNote(block.to)
        // The passage may end before the second fence.
        const isCut = kind === 'fence' && blockEnd === start + text.length
        if (isCut && !isChanged) return wasFence
        const secondFence = kind === 'fence' ? null : newDoc.lineAt(blockEnd).from
        const close = isCut ? (codeAround(state, at)?.close ?? null) : secondFence
        if (close === null) return wasFence && old.close === null
        // The fence is new if it ends at one that began code before.
        return (
          close <= end || codeAround(startState, lineBefore(close))?.close === lineBefore(close)
        )
      }
      case 'begun-item':
        return newDoc.lineAt(transaction.newSelection.main.head).from === at
      case 'item':
      case 'no-item':
      case 'nested':
        return isChanged || existed(kind, at)
      case 'attached': {
        // Backspace pulls text up to the line above, but not into a table.
        const above = newDoc.line(line.number - 1).text
        const isPulled = isChanged && transaction.isUserEvent('delete') && /[^\s>]/.test(above)
        return (isPulled && !isInBlock(state, line.to, ['Table'])) || existed(kind, at)
      }
      case 'indent':
        // Empty lines in stored code have no effect yet.
        return isInBlock(startState, startState.doc.lineAt(inNoteBefore(at)).to, ['CodeBlock'])
      default:
        return existed(kind, at)
    }
  }
}
