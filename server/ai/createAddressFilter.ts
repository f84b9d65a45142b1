import { addressRanges, LINK_START } from '@fendles/core/links/addressesInText'
import { knownAddresses } from '@fendles/core/links/knownAddresses'
import { once } from '@fendles/core/values/once'

/** Replaces the start of each new address until the links around it are removed. It occurs in no real text. */
const MARK = '\uffff'
const MARKS = new RegExp(`${MARK}+`, 'g')

const WORDS = String.raw`(?:\\.|[^[\]\\]|\[(?:\\.|[^[\]\\])*\])*`
const DESTINATION = String.raw`(?:<${MARK}[^<>\n]*>|${MARK}(?:[^\s()]|\([^\s()]*\))*)`
const TITLE = String.raw`(?:\s+(?:"[^"]*"|'[^']*'|\([^()]*\)))?`
const NEW_LINK = new RegExp(String.raw`!?\[(${WORDS})\]\([\s>]*${DESTINATION}${TITLE}\s*\)`, 'g')
const NEW_BARE_LINK = new RegExp(`<(${MARK}[^\\s<>]*)>`, 'g')
const NEW_DEFINITION = new RegExp(String.raw`^([ \t>]*)(?=\[[^[\]]+\]:\s*<?${MARK})`, 'gm')

/**
 * The returned function removes all web addresses from a model's text that aren't in the `given` texts. The server
 * reads every page that a note links to, so a new address could send the person's words to a stranger. Of a link, only
 * its words stay. An address in plain text loses its "https://", after which nothing opens it.
 */
export function createAddressFilter(given: readonly string[]): (text: string) => string {
  const written = once(() => new Set(given.flatMap((text) => linksIn(text))))
  const findKnown = once(() => knownAddresses([...written()].map(withProtocol)))
  const knownFor = (address: string) =>
    written().has(address) ? address : findKnown()(withProtocol(address))

  return (text) => {
    if (text.search(LINK_START) === -1) return text
    let marked = ''
    let position = 0
    for (const range of addressRanges(text, LINK_START)) {
      const known = knownFor(text.slice(range.start, range.end))
      if (known === null || !endsLink(text, range)) continue
      marked += text.slice(position, range.start).replace(LINK_START, MARK) + known
      position = range.end
    }
    marked += text.slice(position).replace(LINK_START, MARK)
    const unlinked = withoutNewLinks(marked)
    const filtered = unlinked.replace(MARKS, '')
    // The text around a removed part can form another address, as in "hthttp://tp://example.com".
    const isSafe = linksIn(filtered).every((address) => knownFor(address) === address)
    return isSafe ? filtered : unlinked.replace(MARKS, ' ')
  }
}

function linksIn(text: string): string[] {
  return [...addressRanges(text, LINK_START)].map(({ start, end }) => text.slice(start, end))
}

function withProtocol(address: string): string {
  return address.replace(/^www\./i, 'https://$&')
}

/**
 * Words that would become part of the address before them: the editor replaces tags such as "</em>" by markers, which
 * don't end an address, and links all of "https://example.com&#9;4711".
 */
const JOINED_WORDS =
  /(?:[?!.,:;*~'’…=+_]|&[a-z]+;)*(?:&#\d|<\/?(?:em|strong|del)>(?:<\/?[a-z]+>|[^\s\p{L}\p{N}<])*[\p{L}\p{N}])/uy

/** False if the link goes on behind the address that it begins with, as in "[socks](<https://example.com 4711>)". */
function endsLink(text: string, { start, end }: { start: number; end: number }): boolean {
  JOINED_WORDS.lastIndex = end
  if (JOINED_WORDS.test(text)) return false
  const before = text.slice(0, start).trimEnd()
  const after = text.slice(end, end + 12)
  if (before.endsWith('<')) return /^[^\s\p{L}\p{N}]*>/u.test(after)
  return !before.endsWith('](') || /^[^\s\p{L}\p{N}]*(?:[ \t\n)]|$)/u.test(after)
}

function withoutNewLinks(text: string): string {
  return text
    .replace(NEW_BARE_LINK, `$1${MARK}`)
    .replace(NEW_LINK, (_link, words: string) => MARK + withoutNewLinks(words) + MARK)
    .replace(NEW_DEFINITION, '$1\\')
}
