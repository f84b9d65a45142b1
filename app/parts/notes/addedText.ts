import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { formatSeekLink } from '@fendles/core/links/momentLinks'
import type { Block, Inline } from '@fendles/core/note-text/document'
import { lineText } from '@fendles/core/note-text/lineText'
import { textNodes } from '@fendles/core/note-text/textNodes'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { formatClock } from '@fendles/core/wording/formatClock'

// Markdown that is added to notes. Names and quoted text are escaped; otherwise "M*A*S*H" would lose its stars.

export type SourceMoment = { sourceUrl: string; startSec: number }

type QuoteOrigin = SourceMoment | { label: string }

/** The last character asks for a plain symbol, where some phones would show an emoji. */
const PLAY_MARK = '\u25b6\ufe0e'

export function markdownLink(label: string, url: string): string {
  return lineText([linkNode(label, url)])
}

export function markdownQuote(text: string, origin: QuoteOrigin | null): string {
  const trimmed = text.trim()
  if (trimmed === '') return ''
  const lines = trimmed.split(/\r\n?|\n/).map((line) => textNodes(line.trim()))
  const quote = blocksText([{ type: 'quote', lines }])
  const from = origin && originNodes(origin)
  return from ? `${quote}\n\n${lineText(from)}` : quote
}

export function keyPointText(text: string, moment: SourceMoment | null): string {
  const words = collapseWhitespace(text)
  if (words === '') return ''
  return lineText(moment ? [...textNodes(`${words} `), momentNode(moment)] : textNodes(words))
}

function originNodes(origin: QuoteOrigin): Inline[] | null {
  if ('startSec' in origin) return [momentNode(origin)]
  const label = collapseWhitespace(origin.label)
  return label === '' ? null : textNodes(`— ${label}`)
}

function momentNode({ sourceUrl, startSec }: SourceMoment): Inline {
  const label = `${PLAY_MARK} ${formatClock(startSec)}`
  return linkNode(label, formatSeekLink(sourceUrl, startSec))
}

export function linkNode(label: string, url: string): Inline {
  // Brackets and spaces in a link are ambiguous in Markdown.
  const href = url.trim().replace(/[ ()]/g, (character) => ESCAPED[character] ?? character)
  const text = collapseWhitespace(label)
  return { type: 'link', href, children: text === '' ? [] : [{ type: 'text', text }] }
}

const ESCAPED: Record<string, string> = { ' ': '%20', '(': '%28', ')': '%29' }

export function blocksText(blocks: Block[]): string {
  return serializeMarkdown({ blocks })
}
