import {
  ChangeSet,
  type ChangeSpec,
  EditorState,
  type Line,
  type TransactionSpec,
} from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import { isAfterText, styledOn } from '@fendles/core/note-text/letters'
import { lineText } from '@fendles/core/note-text/lineText'
import { separateLines } from '@fendles/core/note-text/separateLines'
import { textNodes } from '@fendles/core/note-text/textNodes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { applyTextEdits, type TextEdit } from '@fendles/core/text-merge/textEdits'
import { codeAround, type FencedCode } from './landmarks'
import { selectedLinesIn } from './linesIn'
import { isInBlock, isInCode } from './noteBlocks'
import { isMarkerLine } from './styledParts'
import { isDirectEdit, wholeChange } from './typedChange'

const CODE_INDENT = /^(?: {4}| {0,3}\t)/

/** Lists aren't renumbered after this event, so a list that becomes code keeps its numbers. */
const userEvent = 'input.format.code'

/** In code, the button turns it into text. On an empty line at the end of the code, it starts a new line below. */
export function toggleCode(state: EditorState): TransactionSpec {
  const { main } = state.selection
  const lines = selectedLinesIn(state, main)
  const [first = state.doc.line(1), last = first] = [lines[0], lines.at(-1)]
  const code = codeAround(state, first.from)
  if (code) {
    const isBelowText = first === last && first.from - 1 > state.doc.lineAt(code.open).to
    if (isBelowText && first.text.trim() === '' && code.close === first.to + 1)
      return leaveCode(state, first, code.close)
    return { changes: fencesOf(state, code), userEvent }
  }
  if (isInCode(state, main.from)) {
    const indents = lines.map(({ from, text }) => ({
      from,
      to: from + (CODE_INDENT.exec(text)?.[0].length ?? 0),
    }))
    return { changes: indents, userEvent }
  }
  const asCode = state.changes(
    lines.flatMap(({ from, text }) =>
      diffToEdits(text, withoutOwnEscapes(text)).map((edit) => ({
        ...edit,
        from: from + edit.from,
        to: from + edit.to,
      })),
    ),
  )
  const fences = [
    { from: first.from, insert: '```\n' },
    { from: asCode.mapPos(last.to, 1), insert: '\n```' },
  ]
  const inCode = (at: number) => asCode.mapPos(Math.min(at, last.to)) + 4
  return {
    changes: asCode.compose(ChangeSet.of(fences, asCode.newLength)),
    selection: { anchor: inCode(main.anchor), head: inCode(main.head) },
    userEvent,
  }
}

/**
 * The line as somebody typed or pasted it. Removes only the escapes that the editor adds itself, because in code, all
 * other characters may be meant: `__name__`, "# load the data" or "\d".
 */
function withoutOwnEscapes(line: string): string {
  const escapes = styledOn(line).flatMap((words) => (words.style === 'escape' ? [words] : []))
  if (escapes.length === 0) return line
  const without = (some: typeof escapes) =>
    applyTextEdits(
      line,
      some.map(({ from, to, character }) => ({ from, to, insert: character })),
    )
  const isOwn = (text: string) =>
    lineText(textNodes(text)) === line ||
    separateLines(text) === line ||
    separateLines(`a\n${text}`) === `a\n${line}`
  return [without(escapes), without(escapes.slice(0, 1))].find(isOwn) ?? line
}

function fencesOf({ doc }: EditorState, { open, close }: FencedCode) {
  const below = Math.min(doc.lineAt(open).to + 1, doc.length)
  const fences = [{ from: open, to: below }]
  if (close !== null) fences.push({ from: Math.max(below, close - 1), to: doc.lineAt(close).to })
  return fences
}

/**
 * Enter in code keeps the indentation. After two empty lines at the end of the code, it moves the caret below the code.
 */
export function continueCode({ state, dispatch }: EditorView, line: Line): boolean {
  const { doc } = state
  const above = line.number > 1 ? doc.line(line.number - 1) : line
  const close = codeAround(state, line.from)?.close ?? null
  if ((line.text + above.text).trim() === '' && close === line.to + 1) {
    dispatch(leaveCode(state, above, close))
    return true
  }
  const indent = /^[ \t]*/.exec(line.text)?.[0] ?? ''
  if (indent === '') return false
  const added = state.replaceSelection(`\n${indent}`)
  dispatch({ ...added, scrollIntoView: true, userEvent: 'input' })
  return true
}

/** Moves the caret below the code. Removes the empty lines at its end, from `firstEmpty` on. */
function leaveCode(state: EditorState, firstEmpty: Line, close: number): TransactionSpec {
  const { to } = state.doc.lineAt(close)
  const changes = state.changes([
    { from: firstEmpty.from - 1, to: close - 1 },
    { from: to, insert: '\n' },
  ])
  return { changes, selection: { anchor: changes.mapPos(to, 1) }, scrollIntoView: true, userEvent }
}

/** Backspace at the start of the code, or after a typed fence, turns the code into plain text. */
export function endCode({ state, dispatch }: EditorView): boolean {
  const { head, empty } = state.selection.main
  const line = state.doc.lineAt(head)
  const open = codeAround(state, line.from)?.open
  const isStart = head === line.from && open === state.doc.lineAt(Math.max(0, head - 1)).from
  const isInLanguage = /[`~][^`~]+$/.test(state.sliceDoc(line.from, head))
  if (!empty || isInLanguage || (!isStart && open !== line.from)) return false
  dispatch(toggleCode(state))
  return true
}

// The next three functions get the range that typed text is about to replace, and return true if they have handled it.

/**
 * Typing a fence adds the closing one, because otherwise everything below would become code. Inside code, the typed
 * fence ends it.
 */
export function typeFence(view: EditorView, from: number, to: number, text: string): boolean {
  const { doc } = view.state
  const line = doc.lineAt(from)
  const written = line.text.slice(0, from - line.from) + text
  const [, indent, fence] = /^([ \t]*)(```|~~~)$/.exec(written) ?? []
  if (!fence || to !== doc.lineAt(to).to || text === '') return false
  const code = codeAround(view.state, line.from)
  if (code && code.marker !== fence) return false
  const end = code?.close ? [{ from: code.close - 1, to: doc.lineAt(code.close).to }] : []
  const typed = code ? fence : indent + fence
  const insert = code ? typed : `${typed}\n${typed}`
  view.dispatch({
    changes: [{ from: line.from, to, insert }, ...end],
    selection: { anchor: line.from + typed.length },
    userEvent: 'input.type',
  })
  return true
}

/** "```x```" is code within a line, so this removes the closing fence that `typeFence` has added below. */
export function typeInlineCode(view: EditorView, from: number, to: number, text: string): boolean {
  const { doc } = view.state
  const line = doc.lineAt(from)
  const written = line.text.slice(0, from - line.from) + text
  if (!/^[ \t]*(?:```.*`|~~~~)$/.test(written)) return false
  const code = codeAround(view.state, line.from)
  if (code?.open !== line.from || code.close !== line.to + 1) return false
  view.dispatch({
    changes: [
      { from, to, insert: text },
      { from: line.to, to: doc.lineAt(code.close).to },
    ],
    selection: { anchor: from + text.length },
    userEvent: 'input.type',
  })
  return true
}

/** Puts text typed after a closing fence on a new line, because "```text" wouldn't end the code. */
export function typeBelowCode(view: EditorView, from: number, to: number, text: string): boolean {
  const line = view.state.doc.lineAt(from)
  const isAfterCode = from === line.to && codeAround(view.state, line.from)?.close === line.from
  if (!isAfterCode || !/^[^\s`~]/.test(text)) return false
  view.dispatch({
    changes: { from, to, insert: `\n${text}` },
    selection: { anchor: from + 1 + text.length },
    userEvent: 'input.type',
  })
  return true
}

/**
 * If a change would remove only one of the fences around code, keeps that fence, so that text outside doesn't become
 * code. If it would remove all lines between them, an empty one stays, because nobody could write in the code otherwise.
 */
export const keepFences = EditorState.transactionFilter.of((transaction) => {
  const { startState, newDoc } = transaction
  const { doc } = startState
  const { from, to, end, isSingle } = wholeChange(transaction)
  if (!isDirectEdit(transaction) || !isSingle || doc.lineAt(from).to >= to) return transaction
  const code = codeAround(startState, from)
  if (from === end && code?.close === to && from === doc.lineAt(code.open).to + 1)
    return { changes: { from, to: to - 1 }, selection: { anchor: from }, userEvent: 'delete' }
  const isTouched = (at: number) => from <= doc.lineAt(at).to && at <= to
  const keptFences = [from, to].flatMap((at) => {
    const code = codeAround(startState, doc.lineAt(at).from)
    if (!code?.close || isTouched(code.open) === isTouched(code.close)) return []
    const fence = doc.lineAt(isTouched(code.open) ? code.open : code.close)
    return newDoc.lineAt(end).text === fence.text ? [] : [fence]
  })
  if (keptFences.length === 0) return transaction
  const insert = newDoc.slice(from, end)
  const changes: ChangeSpec[] = [{ from, insert }]
  let next = from
  for (const fence of keptFences) {
    if (next < fence.from) changes.push({ from: next, to: fence.from - 1 })
    next = fence.to + 1
  }
  if (next < to) changes.push({ from: next, to })
  const { scrollIntoView } = transaction
  const selection = { anchor: from + insert.length }
  return { changes, selection, scrollIntoView, userEvent: insert.length > 0 ? 'input' : 'delete' }
})

/** Lengthens the fences around code if the code is going to contain a fence, which would end it. */
export function longerFences(state: EditorState, lineStart: number, inserted: string): TextEdit[] {
  const code = codeAround(state, lineStart)
  const fences = inserted.match(/^ {0,3}(?:`{3,}|~{3,})(?=[ \t]*$)/gm) ?? []
  const longest = Math.max(0, ...fences.map((fence) => fence.trimStart().length))
  if (!code || longest < code.marker.length) return []
  const insert = code.marker.charAt(0).repeat(longest + 1 - code.marker.length)
  return [code.open, code.close]
    .filter((at) => at !== null)
    .map((at) => {
      const from = at + state.doc.lineAt(at).text.indexOf(code.marker)
      return { from, to: from, insert }
    })
}

/** Backspace (`step` -1) and Delete next to a divider, such as "---", delete all of it. */
export function deleteDivider({ state, dispatch }: EditorView, step: 1 | -1): boolean {
  const { doc, selection } = state
  const { head, empty } = selection.main
  const line = doc.lineAt(head)
  const isBeside = step > 0 ? isAfterText(line.text, head - line.from) : head === line.from
  // Text above dashes needs an empty line between them.
  const hasGap = step > 0 && line.text !== '' && line.to + 1 < doc.length
  const isGap = hasGap && doc.line(line.number + 1).text === ''
  const number = line.number + (isGap ? 2 : step)
  if (!empty || !isBeside || number < 1 || number > doc.lines) return false
  const beside = doc.line(number)
  if (codeAround(state, beside.from) || !isMarkerLine(state, beside)) return false
  const changes =
    step > 0 ? { from: beside.from - 1, to: beside.to } : { from: beside.from, to: line.from }
  dispatch({ changes, scrollIntoView: true, userEvent: 'delete' })
  return true
}

/**
 * Adds an empty line at the end of the note after blocks such as tables and dividers, so that people can write there.
 */
export function lineBelow(state: EditorState): TransactionSpec {
  const last = state.doc.line(state.doc.lines)
  const code = codeAround(state, last.from)
  const isClosed = isMarkerLine(state, last) || isInBlock(state, last.to, ['Table'])
  const insert = code?.close === null ? `\n${code.marker}\n` : isClosed ? '\n' : ''
  if (state.readOnly || insert === '') return {}
  return { changes: { from: last.to, insert }, userEvent: 'input' }
}
