import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { addressRanges } from '@fendles/core/links/addressesInText'
import { clipTitle } from '@fendles/core/links/clipTitle'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { isJustTheLink } from '@fendles/core/links/linkTitles'
import { sameAddress } from '@fendles/core/links/webAddress'
import { plainText } from '@fendles/core/note-text/plainText'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { textOf } from '../things/pageValues'
import { coordinatesIn } from './coordinates'
import { pointInLink } from './pointInLink'
import type { Whereabouts } from './whereabouts'

type NoteWithLink = { title: string | null; content: string }

type LinkedPlace = { kind: 'place'; name: string; where: Whereabouts }

/** Of the words around a link, so many letters can be a name. */
const MAX_NAME_LENGTH_BESIDE_LINK = 80
const READ_BESIDE = 600

/**
 * The place that a link with coordinates leads to. A map tells nobody what is there, so the name comes
 * from the note or the address. `pageTitle` is what the page calls itself: a link may be named by it.
 */
export function placeInLink(
  note: NoteWithLink,
  link: string,
  pageTitle: string | null,
): LinkedPlace | null {
  const point = pointInLink(link)
  if (!point) return null
  const { label, beside } = wordsAround(note.content, link)
  const isName = (text: string | null) =>
    text !== null &&
    /\p{L}/u.test(text) &&
    !coordinatesIn(text) &&
    !isJustTheLink(text, link) &&
    (pageTitle === null || text !== clipTitle(pageTitle))
  const name = [label, point.name, beside, note.title].find(isName)
  if (!name) return null
  const { lat, lng, address } = point
  return {
    kind: 'place',
    name: textOf(clipTitle(name, MAX_NAME_LENGTH_BESIDE_LINK), NAME_MAX_LENGTH) ?? name,
    where: { lat, lng, formattedAddress: textOf(address) ?? null },
  }
}

/** "12.50 8.90" may be anything, and nobody asked for a place. */
const IS_NO_PRICE = /\.\d{3}|°|\b[NSEW]\b/i

/** Where a note is that says nothing but a position, be it as a link or in numbers. */
export function positionOfNote(note: NoteWithLink, pageTitle: string | null): Coordinates | null {
  const { content } = note
  if (content.length > 2 * READ_BESIDE) return null
  const written = IS_NO_PRICE.test(content) ? coordinatesIn(content) : null
  if (written) return written
  const [link] = addressRanges(content).map(({ start, end }) => content.slice(start, end))
  if (!link || !linkOnlyBody(content, link) || placeInLink(note, link, pageTitle)) return null
  const point = pointInLink(link)
  return point && { lat: point.lat, lng: point.lng }
}

/** The words of the link itself, and those on its line or the line before. */
function wordsAround(content: string, link: string) {
  const range = addressRanges(content).find(({ start, end }) =>
    sameAddress(content.slice(start, end), link),
  )
  if (!range) return { label: null, beside: null }
  const [before = '', ...linesBefore] = content
    .slice(Math.max(0, range.start - READ_BESIDE), range.start)
    .split('\n')
    .toReversed()
  const [after = ''] = content.slice(range.end, range.end + READ_BESIDE).split('\n')
  const [opening = '', label = null] = /\[((?:\\.|[^[\]\\])*)\]\(<?$/.exec(before) ?? []
  const leadingUp = before.slice(0, before.length - opening.length)
  const texts = [leadingUp, opening ? after.replace(/^>?\)/, '') : after, ...linesBefore]
  return { label: label && plainText(label), beside: texts.map(nameIn).find(Boolean) ?? null }
}

/** Without the signs of a list, and those that lead over to the link. Of a long line the last sentence. */
function nameIn(line: string): string {
  const words = plainText(line).replace(/^\s*(?:[-*+#>|]+|\d+[.)])\s+(?:\[.\] )?/, '')
  const sentences = words.trim().split(/(?<=[.!?])\s+/)
  const name = words.length > MAX_NAME_LENGTH_BESIDE_LINK ? (sentences.at(-1) ?? '') : words
  return name.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}.!?)]+$/gu, '')
}
