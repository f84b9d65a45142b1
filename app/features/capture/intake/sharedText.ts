import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { SHARED_TITLE_MAX_LENGTH } from '@fendles/core/limits/limits'
import { withoutTrackingTagsInText } from '@fendles/core/links/webAddress'
import { containsTitle } from '@fendles/core/note-titles/containsTitle'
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
