import type { SavingText } from '@fendles/client/reads/things/notesOfThing'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { isJustTheLink } from '@fendles/core/links/linkTitles'
import { shownLines } from '@fendles/core/note-text/previewLines'
import { readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { cutText } from '@fendles/core/values/cutText'

/** If a note is longer, only the paragraph that mentions the thing is quoted, up to this length. */
const MAX_QUOTE_LENGTH = 2000

/** The note's text as quoted on the thing's page. Null if the note is empty or just a link. */
export function savingQuote(note: SavingText, thingName: string): string | null {
  const { content, sourceUrl } = note
  if (isJustTheLink(content) || linkOnlyBody(content, sourceUrl)) return null
  const isLong = content.length > MAX_QUOTE_LENGTH
  const lines = shownLines(
    isLong ? paragraphAt(content, offsetOfMention(note, thingName)) : content,
  )
  return lines.map(({ text }) => text).join('\n') || null
}

function offsetOfMention({ content, ...link }: SavingText, thingName: string): number {
  const anchor = readAnchor(link)
  const anchored = anchor?.anchorText ? resolveBlockAnchor(content, anchor) : null
  // "drifted": the words that mentioned the thing have been changed or deleted.
  if (anchored && anchored.state !== 'drifted') return anchored.start
  return Math.max(0, content.indexOf(thingName))
}

function paragraphAt(text: string, offset: number): string {
  const before = text.lastIndexOf('\n\n', offset)
  const earliest = offset - MAX_QUOTE_LENGTH / 2
  const paragraph = before === -1 ? 0 : before + 2
  // Starts at a word boundary.
  const start = paragraph >= earliest ? paragraph : text.indexOf(' ', earliest) + 1
  const after = text.indexOf('\n\n', Math.max(offset, start))
  return cutText(text.slice(start, after === -1 ? undefined : after), MAX_QUOTE_LENGTH)
}
