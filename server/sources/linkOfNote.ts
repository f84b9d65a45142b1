import { addressesInText } from '@fendles/core/links/addressesInText'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { sameAddress } from '@fendles/core/links/webAddress'
import type { notes } from '@fendles/core/schema/notes'
import type { RowChanges } from '@fendles/core/schema/rowTypes'

/** Only this many links in a text are compared with the note's saved link, which is usually one of the first. */
const MAX_COMPARED = 100

type LinkedNote = { source_url: string | null; content: string }

/**
 * The link that a note was made from, or the first link in its text if none was saved. A saved link
 * no longer counts if it was only half typed, or if the text now consists of a different link.
 */
export function linkOfNote({ source_url: savedUrl, content }: LinkedNote): string | null {
  const [first] = addressesInText(content)
  if (savedUrl === null || first === undefined) {
    return linkForNote({ sourceUrl: savedUrl, content })
  }
  const isRewritten = !content.includes(savedUrl) && linkOnlyBody(content, first)
  return isRewritten || first.startsWith(savedUrl) ? first : savedUrl
}

export function linkChangesForText(
  { source_url: savedUrl, content: before }: LinkedNote,
  content: string,
): RowChanges<typeof notes> {
  // The note was empty until now. If it has no saved link, it gets the first one in the new text.
  if (before === '') return { source_url: linkForNote({ sourceUrl: savedUrl, content }) }
  if (savedUrl === null) return {}
  const [first] = addressesInText(content)
  // A link that was never in the text is kept. Imported notes can have one.
  const isTakenOut =
    first === undefined &&
    addressesInText(before)
      .take(MAX_COMPARED)
      .some((link) => sameAddress(link, savedUrl))
  return isTakenOut ? { source_url: null, source_status: null, enrichment: null } : {}
}
