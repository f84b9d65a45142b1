import { blocksText, markdownQuote } from '@fendles/app/parts/notes/addedText'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { JudgedThing } from '@fendles/core/named-things/usableLink'
import type { Inline, ListItem } from '@fendles/core/note-text/document'
import { lineText } from '@fendles/core/note-text/lineText'
import { textNodes } from '@fendles/core/note-text/textNodes'
import type { OfferBlock } from '@fendles/core/wire/keepOffers'
import { namedThingLine } from './namedThingText'

type Context = {
  /** By id. */
  namedThings: ReadonlyMap<string, JudgedThing>
  source: { url: string; label: string | null } | null
}

type ListKind = 'to-do' | 'numbered' | 'plain'

/** A single block, or the consecutive items of one list. */
type Run = { list: ListKind | null; blocks: OfferBlock[] }

/** The Markdown that is added to a note when the person accepts a keep offer, or parts of it. */
export function offerText(blocks: readonly OfferBlock[], context: Context): string {
  const runs: Run[] = []
  for (const block of blocks) {
    if (block.text.trim() === '') continue
    const list = listOf(block)
    const last = runs.at(-1)
    if (last && list !== null && last.list === list) last.blocks.push(block)
    else runs.push({ list, blocks: [block] })
  }
  return runs.map((run) => runText(run, context)).join('\n\n')
}

/** List items that name a thing, such as a book, are always numbered. */
function listOf({ type, ordered, namedThingId }: OfferBlock): ListKind | null {
  if (type === 'todo') return 'to-do'
  if (type !== 'list_item') return null
  return ordered || namedThingId ? 'numbered' : 'plain'
}

function runText({ list, blocks }: Run, context: Context): string {
  if (list === null) return blocks.map((block) => blockText(block, context)).join('\n\n')
  const checked = list === 'to-do' ? false : null
  const items = blocks.map(
    (block): ListItem => ({ checked, children: lineNodes(block, context), sublists: [] }),
  )
  return blocksText([{ type: 'list', ordered: list === 'numbered', start: 1, items }])
}

function blockText({ type, text, startSec }: OfferBlock, { source }: Context): string {
  if (type === 'heading') {
    const words = collapseWhitespace(text.replaceAll('**', ''))
    return lineText([{ type: 'strong', children: textNodes(words) }])
  }
  if (type !== 'quote') {
    const lines = text.trim().split('\n')
    return blocksText(lines.map((line) => ({ type: 'paragraph', children: textNodes(line) })))
  }
  if (source && startSec !== undefined)
    return markdownQuote(text, { sourceUrl: source.url, startSec })
  return markdownQuote(text, source?.label ? { label: source.label } : null)
}

function lineNodes({ text, namedThingId }: OfferBlock, { namedThings }: Context): Inline[] {
  const named = namedThingId && namedThings.get(namedThingId)
  return named ? namedThingLine(named, text) : textNodes(collapseWhitespace(text))
}
