import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { addressRanges } from '@fendles/core/links/addressesInText'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { isJustTheLink } from '@fendles/core/links/linkTitles'
import { sameAddress } from '@fendles/core/links/webAddress'
import { plainText } from '@fendles/core/note-text/plainText'
import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { textOf } from '../things/pageValues'
import { coordinatesIn } from './coordinates'
import { pointInLink } from './pointInLink'
import type { Whereabouts } from './whereabouts'

type NoteWithLink = { title: string | null; content: string }

type LinkedPlace = { kind: 'place'; name: string; where: Whereabouts }

/**
 * The maximum length of a place's name. If the text next to the link is longer, only its last
 * sentence is used as the name, cut to this length.
 */
const MAX_NAME_LENGTH_BESIDE_LINK = 80
const MAX_READ_BESIDE_LINK = 600

/**
 * The place that a map link points to. Its name comes from the link, the text next to it or the note's title. The
 * page's title isn't used, because a map's title doesn't say which place it shows. Null without coordinates or a name.
 */
export function placeInLink(
  note: NoteWithLink,
  link: string,
  pageTitle: string | null,
): LinkedPlace | null {
  const point = pointInLink(link)
  if (!point) return null
  const { label, beside } = textAround(note.content, link)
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

/** Requires precise coordinates, because "12.50 8.90" could also be prices. */
const IS_PRECISE = /\.\d{3}|°|\b[NSEW]\b/i

/**
 * The map position of a note that contains nothing but coordinates or a map link. Null if
 * `placeInLink` finds a name for the position, because such places are saved as things instead.
 */
export function positionOfNote(note: NoteWithLink, pageTitle: string | null): Coordinates | null {
  const { content } = note
  if (content.length > 2 * MAX_READ_BESIDE_LINK) return null
  const written = IS_PRECISE.test(content) ? coordinatesIn(content) : null
  if (written) return written
  const [link] = addressRanges(content).map(({ start, end }) => content.slice(start, end))
  if (!link || !linkOnlyBody(content, link) || placeInLink(note, link, pageTitle)) return null
  const point = pointInLink(link)
  return point && { lat: point.lat, lng: point.lng }
}

/** The text of the link, and the text next to it: on the same line, or else the nearest line above. */
function textAround(content: string, link: string) {
  const range = addressRanges(content).find(({ start, end }) =>
    sameAddress(content.slice(start, end), link),
  )
  if (!range) return { label: null, beside: null }
  const [before = '', ...linesBefore] = content
    .slice(Math.max(0, range.start - MAX_READ_BESIDE_LINK), range.start)
    .split('\n')
    .toReversed()
  const [after = ''] = content.slice(range.end, range.end + MAX_READ_BESIDE_LINK).split('\n')
  const [opening = '', label = null] = /\[((?:\\.|[^[\]\\])*)\]\(<?$/.exec(before) ?? []
  const leadingUp = before.slice(0, before.length - opening.length)
  const texts = [leadingUp, opening ? after.replace(/^>?\)/, '') : after, ...linesBefore]
  return { label: label && plainText(label), beside: texts.map(nameIn).find(Boolean) ?? null }
}

/** Removes list markers and most punctuation around the text. */
function nameIn(line: string): string {
  const text = plainText(line).replace(/^\s*(?:[-*+#>|]+|\d+[.)])\s+(?:\[.\] )?/, '')
  const sentences = text.trim().split(/(?<=[.!?])\s+/)
  const name = text.length > MAX_NAME_LENGTH_BESIDE_LINK ? (sentences.at(-1) ?? '') : text
  return name.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{M}\p{N}.!?)]+$/gu, '')
}
