import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { type JudgedThing, usableLink } from '@fendles/core/named-things/usableLink'
import { plainText } from '@fendles/core/note-text/plainText'
import type { OfferBlock } from '@fendles/core/wire/keepOffers'
import { splitCreator } from '../additions/namedThingText'

export type OfferRow = {
  blockIndex: number
  title: string
  creator: string | null
}

export const INITIAL_OFFER_ROWS = 4

export function offerRows(
  blocks: readonly OfferBlock[],
  namedThings: ReadonlyMap<string, JudgedThing>,
): OfferRow[] {
  return blocks.flatMap((block, blockIndex) => {
    if (block.type === 'heading') return []
    const named = block.namedThingId ? namedThings.get(block.namedThingId) : undefined
    const row = named ? namedRow(block.text, named) : { title: block.text, creator: null }
    const title = collapseWhitespace(row.title)
    return title === '' ? [] : [{ blockIndex, title, creator: row.creator }]
  })
}

function namedRow(text: string, named: JudgedThing): Pick<OfferRow, 'title' | 'creator'> {
  const link = usableLink(named)
  const { name, creator } = splitCreator(text)
  return {
    title: name || link?.title || plainText(named.saidAs),
    creator: creator || link?.creator || named.match?.creator?.trim() || null,
  }
}

/** The chosen blocks, with each heading before its first chosen block. */
export function chosenBlocks(
  blocks: readonly OfferBlock[],
  chosen: ReadonlySet<number>,
): OfferBlock[] {
  let heading: OfferBlock | null = null
  return blocks.flatMap((block, index) => {
    if (block.type === 'heading') heading = block
    if (!chosen.has(index)) return []
    const under = heading ? [heading, block] : [block]
    heading = null
    return under
  })
}

export function offerAddLabel(chosen: number, total: number): string {
  if (total <= 1 || chosen === 0) return 'Add to note'
  const isAll = chosen === total && total > INITIAL_OFFER_ROWS
  return `Add ${isAll ? 'all ' : ''}${chosen} to note`
}
