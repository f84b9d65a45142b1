import { addressesInText } from '@fendles/core/links/addressesInText'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { sameAddress } from '@fendles/core/links/webAddress'
import type { notes } from '@fendles/core/schema/notes'
import type { RowChanges } from '@fendles/core/schema/rowTypes'

/** The link of a note is among the first in its words. */
const MAX_COMPARED = 100

type LinkedNote = { source_url: string | null; content: string }

/** The link that a note was made from. One stays, unless the person is still writing it. */
export function linkOfNote({ source_url: known, content }: LinkedNote): string | null {
  const [first] = addressesInText(content)
  if (known === null || first === undefined) return linkForNote({ sourceUrl: known, content })
  const isRewritten = !content.includes(known) && linkOnlyBody(content, first)
  return isRewritten || first.startsWith(known) ? first : known
}

/** What changes of a note's link with its words. */
export function linkOfNewText(
  { source_url: known, content: before }: LinkedNote,
  content: string,
): RowChanges<typeof notes> {
  // A note that began without words has its link only now.
  if (before === '') return { source_url: linkForNote({ sourceUrl: known, content }) }
  if (known === null) return {}
  const [first] = addressesInText(content)
  // What was shared into the app keeps the page it is from, which its words never said.
  const isTakenOut =
    first === undefined &&
    addressesInText(before)
      .take(MAX_COMPARED)
      .some((link) => sameAddress(link, known))
  return isTakenOut ? { source_url: null, source_status: null, enrichment: null } : {}
}
