import type { EditorState } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import type { Inline } from '@fendles/core/note-text/document'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import type { Range } from './looks'
import { isInCode } from './noteBlocks'
import { type Change, chosenRange, linksAround, type Piece, piecesOf, withMark } from './wordMarks'
import { styledWordsOf } from './wordStyles'

/** `words` stand for a link where none are chosen; else its address does. */
type NewLink = { href: string; words?: string }

/** Links the chosen words, or writes the link itself. An empty address ends a link. */
export function setLink(view: EditorView, link: NewLink): void {
  const { href } = link
  const { state } = view
  if (state.readOnly || isInCode(state, state.selection.main.from)) return
  const linked = linksAround(state)
  const chosen = linked.at(-1) ?? chosenRange(state)
  const changes = state.changes(
    linked.length > 0
      ? linked.map((words) => relinked(state, words, href))
      : newLinks(state, chosen, link),
  )
  view.dispatch({
    changes,
    selection: { anchor: changes.mapPos(chosen.to, 1) },
    userEvent: 'input.format',
  })
}

function relinked(
  state: EditorState,
  { from, to, wordsFrom, wordsTo }: Range & { wordsFrom: number; wordsTo: number },
  href: string,
): Change {
  const label = state.sliceDoc(wordsFrom, wordsTo)
  return { from, to, insert: href === '' ? label : linkOf(label, href) }
}

function newLinks(state: EditorState, chosen: Range, { href, words }: NewLink): Change[] {
  if (href === '') return []
  if (chosen.from === chosen.to) {
    const bare = href.replace(/^(?:tel|mailto):/, '')
    return [{ from: chosen.from, insert: words ? writtenLink(words, href) : linkOf(bare, href) }]
  }
  // A link ends with its line.
  return piecesOf(state, chosen).flatMap((piece) => {
    const linked = withWholeCode(piece)
    const mark = { style: 'link', open: '[', close: `](${targetOf(href)})` } as const
    return [...withMark(state, linked, mark), ...escapedBrackets(state, linked)]
  })
}

/** Signs such as "*" in the words are no markup. */
function writtenLink(words: string, href: string): string {
  const link: Inline = { type: 'link', href, children: [{ type: 'text', text: words }] }
  return serializeMarkdown({ blocks: [{ type: 'paragraph', children: [link] }] }).trim()
}

function linkOf(label: string, href: string): string {
  // Most addresses are links as they stand.
  const [words] = label === href ? styledWordsOf(href) : []
  return words?.to === href.length ? href : `[${label}](${targetOf(href)})`
}

function targetOf(href: string): string {
  return /[\s()<>]/.test(href) ? `<${href.replace(/[<>\n]/g, encodeURIComponent)}>` : href
}

/** Code has no links inside, but may be one. */
function withWholeCode(piece: Piece): Piece {
  const code = piece.styled.find(
    ({ style, from, to }) => style === 'code' && from <= piece.from && piece.to <= to,
  )
  return code ? { ...piece, from: code.from, to: code.to } : piece
}

/** Brackets in the words, and a last backslash, would end the link too early or never. */
function escapedBrackets(state: EditorState, { from, to, styled }: Piece): Change[] {
  const signs = [...state.sliceDoc(from, to).matchAll(/[[\]]|\\$/g)]
  return signs
    .map(({ index }) => from + index)
    .filter((at) => !styled.some((words) => isOfMarkup(words, at)))
    .map((at) => ({ from: at, insert: '\\' }))
}

function isOfMarkup(words: Piece['styled'][number], at: number): boolean {
  if (at < words.from || words.to <= at) return false
  const isWhole = ['code', 'escape', 'picture'].includes(words.style)
  return isWhole || at < words.wordsFrom || words.wordsTo <= at
}
