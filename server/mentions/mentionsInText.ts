import { addressPlaces } from '@fendles/core/links/addressesInText'
import { addressKey, urlHost } from '@fendles/core/links/webAddress'
import type { Mention } from './mention'

/** What stands in code is part of a program. */
const CODE = /^(```|~~~)[\s\S]*?^\1|(`+)[^`]+?\2/gm
const LABEL_BEFORE = /\[((?:\\.|[^\]\\\n])+)\]\(<?$/
const EMAIL =
  /(?<![\p{L}\p{N}._%+-])[\p{L}\p{N}._%+-]+@[\p{L}\p{N}-]+(?:\.[\p{L}\p{N}-]+)*\.\p{L}{2,}(?![\p{L}\p{N}@-])/gu

/** The links and e-mail addresses in a text, but for the pages that the note was made from. */
export function mentionsInText(text: string, sources: readonly (string | null)[]): Mention[] {
  const words = blanked(text, text.matchAll(CODE))
  const sourceKeys = new Set(sources.map((source) => addressKey(source)))
  const links: Mention[] = []
  const addresses: { index: number; 0: string }[] = []
  for (const { start, end } of addressPlaces(words)) {
    const url = words.slice(start, end)
    addresses.push({ index: start, 0: url })
    const key = addressKey(url)
    if (key === null || sourceKeys.has(key)) continue
    const label = LABEL_BEFORE.exec(words.slice(Math.max(0, start - 500), start))
    const saidAs = label?.[1]?.trim() || url
    const charStart = label ? start - label[0].length + 1 : start
    const charEnd = charStart + (label?.[1] ?? url).length
    links.push({
      saidAs,
      kind: 'website',
      at: { charStart, charEnd },
      match: { url, domain: urlHost(url) ?? undefined },
    })
  }
  const emails = [...blanked(words, addresses).matchAll(EMAIL)].map(({ 0: address, index }) => ({
    saidAs: address,
    kind: 'other' as const,
    at: { charStart: index, charEnd: index + address.length },
    match: { url: `mailto:${address}` },
  }))
  const startOf = ({ at }: Mention) => at.charStart ?? 0
  return [...links, ...emails].sort((a, b) => startOf(a) - startOf(b))
}

/** Every other character keeps its place. */
function blanked(text: string, parts: Iterable<{ index: number; 0: string }>): string {
  let left = text
  for (const { index, 0: part } of parts) {
    left = left.slice(0, index) + ' '.repeat(part.length) + left.slice(index + part.length)
  }
  return left
}
