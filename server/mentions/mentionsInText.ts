import { addressRanges } from '@fendles/core/links/addressesInText'
import { addressKey, urlHost } from '@fendles/core/links/webAddress'
import { NAMED_ADDRESS_MAX_LENGTH } from '@fendles/core/wire/namedThings'
import { MAX_MENTIONS, type Mention } from './mention'

// These patterns must run in linear time, even on a note that repeats one character a million times.

/** Links inside code aren't mentions. */
const CODE = /^(```|~~~)[\s\S]*?^\1|(?<!`)(`+)(?!`)[^`]+\2(?!`)/gm
/** The text of a Markdown link, matched right before its address. */
const LABEL = /(?<=\[((?:\\.|[^[\]\\\n]){1,500})\]\(<?)/dy
const EMAIL =
  /(?<![\p{L}\p{N}._%+-])[\p{L}\p{N}._%+-]+@[\p{L}\p{N}-]+(?:\.[\p{L}\p{N}-]+)*\.\p{L}{2,}(?![\p{L}\p{N}@-])/gu

/** Finds web and e-mail addresses, except `sources`, the pages that the note was made from. */
export function mentionsInText(text: string, sources: readonly (string | null)[]): Mention[] {
  const searched = replaceWithSpaces(text, text.matchAll(CODE))
  const addresses = addressRanges(searched)
    .map(({ start, end }) => ({ index: start, 0: searched.slice(start, end) }))
    .toArray()
  const sourceKeys = new Set(sources.map((source) => addressKey(source)))
  const links = firstOfEach(addresses).flatMap(({ 0: url, index }): Mention[] => {
    const key = url.length > NAMED_ADDRESS_MAX_LENGTH ? null : addressKey(url)
    if (key === null || sourceKeys.has(key)) return []
    LABEL.lastIndex = index
    const [charStart, charEnd] = LABEL.exec(searched)?.indices?.[1] ?? [index, index + url.length]
    const saidAs = searched.slice(charStart, charEnd).trim() || url
    const match = { url, domain: urlHost(url) ?? undefined }
    return [{ saidAs, kind: 'website', at: { charStart, charEnd }, match }]
  })
  const emails = firstOfEach(replaceWithSpaces(searched, addresses).matchAll(EMAIL)).map(
    ({ 0: address, index }): Mention => ({
      saidAs: address,
      kind: 'other',
      at: { charStart: index, charEnd: index + address.length },
      match: { url: `mailto:${address}` },
    }),
  )
  const startOf = ({ at }: Mention) => at.charStart ?? 0
  return [...links, ...emails].sort((a, b) => startOf(a) - startOf(b))
}

type Found = { index: number; 0: string }

function firstOfEach(found: Iterable<Found>): Found[] {
  const first = new Map<string, Found>()
  for (const one of found) {
    if (first.size === MAX_MENTIONS) break
    if (!first.has(one[0])) first.set(one[0], one)
  }
  return [...first.values()]
}

/** Replaces the parts with spaces, so that all other characters keep their positions. */
function replaceWithSpaces(text: string, parts: Iterable<Found>): string {
  let result = ''
  let position = 0
  for (const { index, 0: part } of parts) {
    result += text.slice(position, index) + ' '.repeat(part.length)
    position = index + part.length
  }
  return result + text.slice(position)
}
