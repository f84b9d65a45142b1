import { markdownFirstMeaningfulLine } from '../note-text/preview'
import { cutText } from '../values/cutText'
import { withEllipsis } from '../values/shortenText'

const AUTO_TITLE_MAX_CHARS = 80

const CLIPPED_LENGTH = 120

/** Shortens a title for display, at a word boundary if that doesn't cut off much more. */
export function clipTitle(title: string, length = CLIPPED_LENGTH): string {
  if (title.length <= length) return title
  return withEllipsis(cutAtWord(title, length, Math.ceil(length * 0.6)))
}

/** The title to store for a note created without one. */
export function deriveStoredTitle(content: string | null | undefined): string | null {
  const line = markdownFirstMeaningfulLine(content)
  if (line.length <= AUTO_TITLE_MAX_CHARS) return line || null
  const cut = cutAtWord(line, AUTO_TITLE_MAX_CHARS, AUTO_TITLE_MAX_CHARS / 2 + 1)
  return `${cut.trimEnd()}…`
}

function cutAtWord(text: string, length: number, earliestSpace: number): string {
  const cut = cutText(text, length)
  const space = cut.lastIndexOf(' ')
  return space >= earliestSpace ? cut.slice(0, space) : cut
}
