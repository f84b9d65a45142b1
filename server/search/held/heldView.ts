import { cutAtBoundaries } from './cutAtBoundaries'
import { Draft } from './draft'
import { finishDraft } from './finishDraft'
import type { HeldText, HeldView, Revision } from './heldText'
import { writeLines, writeMarkdown } from './writeMarkdown'

export type HeldTextOptions = {
  revision: Revision
  view?: HeldView
  /** "markdown" for the text of notes. Anything else is treated as plain text. */
  representation: string
  /** Offsets of the stored text where a block must end. */
  boundaries?: readonly number[]
}

/**
 * Converts a stored text into what people read: in Markdown, "**milk**" becomes "milk". With the
 * view "stored", the text isn't changed.
 */
export function canonicalizeHeldText(text: string, options: HeldTextOptions): HeldText {
  const { revision: fieldRevision, view = 'canonical', representation, boundaries = [] } = options
  const isCanonical = view === 'canonical'
  const { source, toStoredOffset } = isCanonical ? withLineFeeds(text) : asStored(text)
  const draft = new Draft(source)
  if (isCanonical && representation === 'markdown') writeMarkdown(draft)
  else writeLines(draft, 'paragraph')
  const held = finishDraft(draft, { fieldRevision, view, toStoredOffset })
  return boundaries.length > 0 ? cutAtBoundaries(held, text, boundaries) : held
}

type Source = { source: string; toStoredOffset: (offset: number) => number }

function asStored(text: string): Source {
  return { source: text, toStoredOffset: (offset) => offset }
}

function withLineFeeds(text: string): Source {
  if (!text.includes('\r')) return asStored(text)
  const offsets = [0]
  for (let at = 0; at < text.length; at++) {
    if (text.startsWith('\r\n', at)) at++
    offsets.push(at + 1)
  }
  const source = text.replace(/\r\n?/g, '\n')
  return { source, toStoredOffset: (offset) => offsets[offset] ?? text.length }
}
