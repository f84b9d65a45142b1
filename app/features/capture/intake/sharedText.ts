import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import { SHARED_TITLE_MAX_LENGTH } from '@fendles/core/ids/limits'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { containsTitle } from '@fendles/core/links/containsTitle'
import { withoutTrackingTagsInText } from '@fendles/core/links/webAddress'
import { shareSheetText } from '@fendles/core/wire/shareCapture'

type Shared = { title: string; text: string; url: string }

export function sharedText({ title, text, url }: Shared): NoteTexts {
  const body = shareSheetText({ text, url })
  const heading = withoutTrackingTagsInText(collapseWhitespace(title))
  if (containsTitle(body, heading)) return { title: '', body }
  // Some apps send a whole post as the title.
  const isTitle = heading.length <= SHARED_TITLE_MAX_LENGTH
  return isTitle
    ? { title: heading, body }
    : { title: '', body: shareSheetText({ title, text, url }) }
}
