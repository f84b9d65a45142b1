import { sha256Hex } from '../ids/digests'
import type { thingLinks } from '../schema/noteTables'
import type { StoredRow } from '../schema/rowTypes'

/** A range of words in a note's text, stored so that they can be found again after edits. */
export type BlockAnchor = {
  anchorStart: number
  anchorEnd: number
  anchorHash: string
  anchorText: string
}

export type StoredAnchor = { [Field in keyof BlockAnchor]: BlockAnchor[Field] | null }

export const NO_ANCHOR = {
  anchorStart: null,
  anchorEnd: null,
  anchorHash: null,
  anchorText: null,
} satisfies StoredAnchor

/** "live": still at the stored offset. "moved": found elsewhere. "drifted": gone. */
export type BlockAnchorState = 'live' | 'moved' | 'drifted'

type AnchoredRange = { start: number; end: number; text: string; state: BlockAnchorState }

export function anchorize(text: string, start: number, end: number): BlockAnchor {
  const anchorText = text.slice(start, end)
  return { anchorStart: start, anchorEnd: end, anchorHash: sha256Hex(anchorText), anchorText }
}

export function readAnchor(stored: StoredAnchor): BlockAnchor | null {
  const { anchorStart, anchorEnd, anchorHash, anchorText } = stored
  if (anchorStart === null || anchorEnd === null || anchorText === null) return null
  return { anchorStart, anchorEnd, anchorHash: anchorHash ?? sha256Hex(anchorText), anchorText }
}

export function anchorOfLink(link: StoredRow<typeof thingLinks>): BlockAnchor | null {
  return readAnchor({
    anchorStart: link.anchor_start,
    anchorEnd: link.anchor_end,
    anchorHash: link.anchor_hash,
    anchorText: link.anchor_text,
  })
}

export function resolveBlockAnchor(text: string, anchor: BlockAnchor): AnchoredRange {
  const { anchorStart, anchorText } = anchor
  const rangeAt = (start: number, state: BlockAnchorState) => ({
    start,
    end: start + anchorText.length,
    text: anchorText,
    state,
  })
  if (standsAt(text, anchorText, anchorStart)) return rangeAt(anchorStart, 'live')
  const elsewhere = nearestOffset(text, anchorText, anchorStart)
  return elsewhere === null ? rangeAt(anchorStart, 'drifted') : rangeAt(elsewhere, 'moved')
}

function standsAt(text: string, words: string, start: number): boolean {
  return start >= 0 && start <= text.length && text.startsWith(words, start)
}

/** Prefers whole words: finds "tea" in "steak" only if the text has no separate "tea". */
function nearestOffset(text: string, words: string, from: number): number | null {
  if (words === '') return null
  let nearest: { start: number; cutsWord: boolean } | null = null
  for (let start = text.indexOf(words); start !== -1; start = text.indexOf(words, start + 1)) {
    const cutsWord = isInsideWord(text, start) || isInsideWord(text, start + words.length)
    const isBetter =
      nearest === null ||
      (cutsWord === nearest.cutsWord
        ? Math.abs(start - from) < Math.abs(nearest.start - from)
        : nearest.cutsWord)
    if (isBetter) nearest = { start, cutsWord }
  }
  return nearest?.start ?? null
}

const LETTERS_ON_BOTH_SIDES = /^[\p{L}\p{N}]{2}$/u

function isInsideWord(text: string, offset: number): boolean {
  return LETTERS_ON_BOTH_SIDES.test(text.slice(Math.max(0, offset - 1), offset + 1))
}
