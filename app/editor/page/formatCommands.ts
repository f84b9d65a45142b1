import type { ChangeSpec, EditorState, Line, TransactionSpec } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { lineStartOf } from './lineStart'
import type { Range } from './looks'
import { isInCode } from './noteBlocks'
import { movedWords, type StyledWords, styledWordsOf } from './wordStyles'
import { indentItems, outdentItems } from './writingKeys'

type Mark = { style: StyledWords['style']; color?: string; open: string; close: string }

const MARKS: Partial<Record<FormatCommand, Mark>> = {
  'mark.bold': { style: 'strong', open: '**', close: '**' },
  'mark.italic': { style: 'em', open: '*', close: '*' },
  'mark.underline': { style: 'underline', open: '++', close: '++' },
  'mark.strike': { style: 'del', open: '~~', close: '~~' },
  'mark.code': { style: 'code', open: '`', close: '`' },
  'highlight.yellow': { style: 'highlight', color: 'yellow', open: '==', close: '==' },
  'highlight.green': { style: 'highlight', color: 'green', open: '=={green}', close: '==' },
  'highlight.pink': { style: 'highlight', color: 'pink', open: '=={pink}', close: '==' },
  'highlight.blue': { style: 'highlight', color: 'blue', open: '=={blue}', close: '==' },
}

/** What each line looks like begins with these signs. */
const LINE_SIGNS: Partial<Record<FormatCommand, string>> = {
  'style.title': '# ',
  'style.heading': '## ',
  'style.subheading': '### ',
  'style.body': '',
  'list.bulleted': '- ',
  'list.numbered': '1. ',
  'list.checklist': '- [ ] ',
  'block.quote': '> ',
}

/** Runs a command that changes the look of the chosen words or lines. */
export function runFormat(view: EditorView, command: FormatCommand): void {
  const mark = MARKS[command]
  const signs = LINE_SIGNS[command]
  if (view.state.readOnly) return
  if (mark) view.dispatch(toggleMark(view.state, mark))
  else if (signs !== undefined) view.dispatch(toggleLines(view.state, signs))
  else if (command === 'style.monospace') view.dispatch(toggleCode(view.state))
  else if (command === 'list.indent') indentItems(view)
  else if (command === 'list.outdent') outdentItems(view)
}

/** The commands whose look the caret or the selection has, and those that can do nothing here. */
export function formatReport(state: EditorState): { active: string[]; disabled: string[] } {
  const { from, to } = state.selection.main
  if (isInCode(state, from)) {
    return { active: ['style.monospace'], disabled: Object.keys(MARKS) }
  }
  const marks = Object.entries(MARKS).filter(([, mark]) => markAround(state, mark, { from, to }))
  const signs = signsOf(state.doc.lineAt(from).text)
  const line = Object.entries(LINE_SIGNS).find(([, own]) => own === signs)
  const disabled = signs.startsWith('-') || signs === '1. ' ? [] : ['list.indent', 'list.outdent']
  return { active: [...marks, ...(line ? [line] : [])].map(([command]) => command), disabled }
}

/** Makes a link of the chosen words, or writes the address itself. An empty address ends a link. */
export function setLink(view: EditorView, href: string): void {
  const { state } = view
  const { from, to } = state.selection.main
  const link = wordsAround(state, { from, to }).find(({ style }) => style === 'link')
  const words = link ?? { wordsFrom: from, wordsTo: to, from, to }
  const label = state.sliceDoc(words.wordsFrom, words.wordsTo)
  const target = /[\s()<>]/.test(href) ? `<${href.replace(/[<>\n]/g, encodeURIComponent)}>` : href
  const written = label && label !== href ? `[${label}](${target})` : href
  const insert = href === '' ? label : written
  view.dispatch({
    changes: { from: words.from, to: words.to, insert },
    selection: { anchor: words.from + insert.length },
    userEvent: 'input.format',
  })
}

function signsOf(text: string): string {
  const { quote, item, heading } = lineStartOf(text)
  if (heading) return `${heading.trim().slice(0, 3)} `
  if (!item) return quote ? '> ' : ''
  if (item.box) return '- [ ] '
  return /\d/.test(item.sign) ? '1. ' : '- '
}

function wordsAround(state: EditorState, { from, to }: Range): StyledWords[] {
  const line = state.doc.lineAt(from)
  const { length } = lineStartOf(line.text)
  const start = line.from + length
  return styledWordsOf(line.text.slice(length))
    .map((words) => movedWords(words, start))
    .filter((words) => words.from <= from && to <= words.to)
}

function markAround(state: EditorState, mark: Mark, range: Range): StyledWords | undefined {
  return wordsAround(state, range).find(
    (words) =>
      words.style === mark.style && (words.style !== 'highlight' || words.color === mark.color),
  )
}

function toggleMark(state: EditorState, mark: Mark): TransactionSpec {
  const { main } = state.selection
  const chosen = withoutSpaces(state, main.empty ? (state.wordAt(main.head) ?? main) : main)
  const around = markAround(state, mark, chosen)
  if (around) {
    const signs = [
      { from: around.from, to: around.wordsFrom },
      { from: around.wordsTo, to: around.to },
    ]
    return { changes: signs, userEvent: 'input.format' }
  }
  if (chosen.from === chosen.to) {
    const { open, close } = mark
    return {
      changes: { from: chosen.from, insert: open + close },
      selection: { anchor: chosen.from + open.length },
      userEvent: 'input.format',
    }
  }
  const changes = linesIn(state, chosen).flatMap((line) => marksOnLine(line, chosen, mark))
  const set = state.changes(changes)
  return {
    changes: set,
    selection: {
      anchor: set.mapPos(main.anchor, main.anchor <= main.head ? 1 : -1),
      head: set.mapPos(main.head, main.anchor <= main.head ? -1 : 1),
    },
    userEvent: 'input.format',
  }
}

/** A double tap often takes the space after a word. */
function withoutSpaces(state: EditorState, { from, to }: Range): Range {
  const words = state.sliceDoc(from, to)
  const start = from + words.length - words.trimStart().length
  return { from: start, to: Math.max(start, to - (words.length - words.trimEnd().length)) }
}

/** Signs must touch the words, so spaces at the ends of a line stay outside. */
function marksOnLine(line: Line, chosen: Range, { style, open, close }: Mark): ChangeSpec[] {
  const start = line.from + lineStartOf(line.text).length
  const from = Math.max(start, chosen.from)
  const to = Math.min(line.to, chosen.to)
  const words = line.text.slice(from - line.from, to - line.from)
  const trimmed = words.trim()
  if (trimmed === '') return []
  const at = from + words.indexOf(trimmed)
  const end = at + trimmed.length
  const other = styledWordsOf(line.text.slice(start - line.from)).find(
    (known) =>
      style === 'highlight' &&
      known.style === style &&
      known.wordsFrom + start === at &&
      known.wordsTo + start === end,
  )
  // Another pen takes the place of the first.
  if (other) return [{ from: other.from + start, to: other.wordsFrom + start, insert: open }]
  return [
    { from: at, insert: open },
    { from: end, insert: close },
  ]
}

function toggleLines(state: EditorState, signs: string): TransactionSpec {
  const lines = linesIn(state, state.selection.main)
  const full = lines.filter(({ text }) => text.trim() !== '')
  const changed = full.length > 0 ? full : lines
  const isOn = signs !== '' && changed.every(({ text }) => signsOf(text) === signs)
  const changes = changed.map((line, index) => {
    const { quote, indent, item, length } = lineStartOf(line.text)
    const isList = signs.startsWith('-') || signs === '1. '
    const kept = isList ? quote + (item ? indent : '') : ''
    const own = signs === '1. ' ? `${index + 1}. ` : signs
    return { from: line.from, to: line.from + length, insert: kept + (isOn ? '' : own) }
  })
  return { changes, userEvent: 'input.format' }
}

function toggleCode(state: EditorState): TransactionSpec {
  const lines = linesIn(state, state.selection.main)
  const [first, last] = [lines[0], lines.at(-1)]
  if (!first || !last) return {}
  if (!isInCode(state, first.from)) {
    return {
      changes: [
        { from: first.from, insert: '```\n' },
        { from: last.to, insert: '\n```' },
      ],
      userEvent: 'input.format',
    }
  }
  const isFence = (line: Line) => /^\s*(?:```|~~~)/.test(line.text)
  let [above, below] = [first, last]
  while (!isFence(above) && above.number > 1) above = state.doc.line(above.number - 1)
  while (!isFence(below) && below.number < state.doc.lines) below = state.doc.line(below.number + 1)
  return {
    changes: [
      { from: above.from, to: Math.min(above.to + 1, state.doc.length) },
      ...(below.number > above.number ? [{ from: below.from - 1, to: below.to }] : []),
    ],
    userEvent: 'input.format',
  }
}

function linesIn(state: EditorState, { from, to }: Range): Line[] {
  const lines: Line[] = []
  for (let at = from; at <= to; ) {
    const line = state.doc.lineAt(at)
    lines.push(line)
    at = line.to + 1
  }
  return lines
}
