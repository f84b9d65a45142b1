import { HIGHLIGHT_COLORS } from './document'
import type { InlineToken } from './lexing/inlineTokens'
import { mayContainMarks } from './marks/markSpans'
import { type LeafToken, leafTokens, leavesOfLine } from './reading/leafTokens'
import { piecesAtReferences } from './reading/whiteSpaceReferences'

/** `from` is where the piece begins in the line. */
type ShownPiece = { text: string; from: number }

const MAY_CONTAIN_MARKUP = /[\\`*_~[\]<&]/
/** Formatting tags. Any other tag is more likely ordinary text, such as "if a<b and c>d". */
const FORMATTING_TAG = new RegExp(
  `^</?(?:${[
    'a|abbr|b|big|blockquote|cite|code|del|dfn|div|em|font|h[1-6]|hr|i|img|ins|kbd|li|mark',
    'ol|p|pre|q|s|samp|small|span|strike|strong|sub|sup|table|tbody|td|tfoot|th|thead|tr|tt',
    'u|ul|var',
  ].join('|')})(?:\\s+[\\w:-]+\\s*=\\s*(?:"[^"]*"|'[^']*'|[^\\s"'>]+))*\\s*/?>$`,
)
const BREAK_TAG = /^<br\s*\/?>$/i

/** A snippet can begin or end inside a highlight such as "=={yellow}milk==". The colour's name must not be shown. */
const COLOR = `\\W?(?:${HIGHLIGHT_COLORS.join('|')})\\W?\\}`
const CUT_IN_OPENER = new RegExp(`(?<=^…?)(?=${COLOR})`)
const UNCLOSED_OPENER = new RegExp(`==\\{${COLOR}`, 'g')

/** Removes formatting from each line, but keeps block markers such as "# ". */
export function stripInlineMarkdown(text: string | null | undefined): string {
  return (text ?? '').split('\n').map(plainText).join('\n')
}

/** Removes formatting. Keeps `marks`, two characters that the caller put around some words. */
export function snippetText(text: string | null | undefined, marks = ''): string {
  return (text ?? '')
    .replace(CUT_IN_OPENER, '=={')
    .split('\n')
    .map((line) => (marks === '' ? plainText(line) : withMarks(line, marks)))
    .join('\n')
    .replace(UNCLOSED_OPENER, '')
}

export function textOfTokens(tokens: InlineToken[]): string {
  return textOf(leafTokens(tokens))
}

function textOf(leaves: readonly LeafToken[]): string {
  return leaves
    .flatMap(piecesOf)
    .map(({ text }) => text)
    .join('')
}

/** Parses the text as a single line, so block markers such as "# " stay. */
export function plainText(text: string): string {
  return MAY_CONTAIN_MARKUP.test(text) || mayContainMarks(text) ? textOf(leavesOfLine(text)) : text
}

/** Parses the line without `marks`, because they could change the meaning of the Markdown around them. */
function withMarks(line: string, marks: string): string {
  const removedMarks: { mark: string; at: number }[] = []
  let bare = ''
  for (const character of line) {
    if (marks.includes(character)) removedMarks.push({ mark: character, at: bare.length })
    else bare += character
  }
  let shown = ''
  let next = 0
  for (const { text, from } of leavesOfLine(bare).flatMap(piecesOf)) {
    let position = 0
    for (
      let mark = removedMarks[next];
      mark && mark.at < from + text.length;
      mark = removedMarks[next]
    ) {
      const at = Math.max(position, mark.at - from)
      shown += text.slice(position, at) + mark.mark
      position = at
      next++
    }
    shown += text.slice(position)
  }
  const ending = removedMarks.slice(next).map(({ mark }) => mark)
  // Removes marks with nothing between them. They were around text that isn't shown, such as a link's address.
  return (shown + ending.join('')).replaceAll(marks, '')
}

function piecesOf({ token: { type, raw, text = '' }, offset }: LeafToken): ShownPiece[] {
  switch (type) {
    case 'text': {
      let from = offset
      return piecesAtReferences(raw).map((piece) => {
        const shown = { text: piece.shown, from }
        from += piece.raw.length
        return shown
      })
    }
    case 'codespan':
    case 'escape':
    case 'image':
      return [{ text, from: offset + Math.max(0, raw.indexOf(text)) }]
    case 'html':
      if (BREAK_TAG.test(raw)) return [{ text: ' ', from: offset }]
      return FORMATTING_TAG.test(raw) || raw.startsWith('<!--') ? [] : [{ text: raw, from: offset }]
    case 'checkbox':
      return []
    default:
      return [{ text: raw, from: offset }]
  }
}
