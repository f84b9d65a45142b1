import { addressesInText } from '@fendles/core/links/addressesInText'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'

type LinkedNote = { source_url: string | null; content: string }

/** The link that a note was made from. One stays, unless the person is still writing it. */
export function linkOfNote({ source_url: known, content }: LinkedNote): string | null {
  const [first] = addressesInText(content)
  if (known === null || first === undefined) return linkForNote({ sourceUrl: known, content })
  const isRewritten = !content.includes(known) && linkOnlyBody(content, first)
  return isRewritten || first.startsWith(known) ? first : known
}
