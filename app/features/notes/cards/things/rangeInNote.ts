import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { type BlockAnchor, readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { escapePattern } from '@fendles/core/values/escapePattern'
import type { NoteThing } from './noteThings'

export type LinkedText = Pick<ThingOnNote['link'], keyof BlockAnchor>

/** The words in the note that name a thing. Null if there are none. */
export function rangeInNote(text: string, { named, saved }: NoteThing): CharRange | null {
  return (saved && linkedRange(text, saved.link)) ?? namedRange(text, named)
}

/** Finds the words that a thing was linked to, even if text has been inserted before them since. */
export function linkedRange(text: string, link: LinkedText): CharRange | null {
  const anchor = readAnchor(link)
  if (!anchor?.anchorText) return null
  const { start, end, state } = resolveBlockAnchor(text, anchor)
  return state === 'drifted' ? null : { start, end }
}

/**
 * Finds the words that name a detected thing, even if they have moved since. Null if the thing was
 * detected in audio or a picture, even if the note happens to contain the same words.
 */
function namedRange(text: string, named: NoteThing['named']): CharRange | null {
  const { charStart: start, charEnd: end } = named?.at ?? {}
  if (!named || start === undefined || end === undefined || end <= start) return null
  const words = folded(named.saidAs)
  if (words === '') return null
  if (folded(text.slice(start, end)) === words) return { start, end }
  // Don't lower-case the text to search it: "İ" becomes longer, which would shift all later offsets.
  const moved = new RegExp(escapePattern(named.saidAs.trim()), 'iu').exec(text)
  return moved && { start: moved.index, end: moved.index + moved[0].length }
}

const folded = (words: string) => collapseWhitespace(words).toLowerCase()
