import { addressEnd } from './addressEnd'

const ADDRESS_START = /https?:\/\/(?=[^\s/])/gi

/** The web addresses in a text or its Markdown. */
export function* addressesInText(text: string): Generator<string> {
  for (const { start, end } of addressPlaces(text)) yield text.slice(start, end)
}

/** The text with each of its addresses changed, and every other word as it was. */
export function replaceAddresses(text: string, change: (address: string) => string): string {
  let changed = ''
  let position = 0
  for (const { start, end } of addressPlaces(text)) {
    changed += text.slice(position, start) + change(text.slice(start, end))
    position = end
  }
  return changed + text.slice(position)
}

/** Where the web addresses in a text stand. */
export function* addressPlaces(text: string): Generator<{ start: number; end: number }> {
  const starts = new RegExp(ADDRESS_START)
  for (let found = starts.exec(text); found; found = starts.exec(text)) {
    const start = found.index
    const end = endBeforeMark(text, start, addressEnd(text, start))
    if (end > starts.lastIndex) yield { start, end }
    starts.lastIndex = Math.max(end, starts.lastIndex)
  }
}

/** An address may end in "==", but in "==https://example.com==" the signs close a highlight. */
function endBeforeMark(text: string, start: number, end: number): number {
  const signs = text.slice(end - 2, end)
  const isClosed = (signs === '==' || signs === '++') && text.slice(start - 2, start) === signs
  return isClosed ? end - 2 : end
}
