import type { NoteWords } from '@fendles/client/note-text/storedDocument'
import { cutText } from '@fendles/core/ids/cutText'
import { NOTE_TITLE_MAX_LENGTH } from '@fendles/core/ids/limits'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { sharedNoteText } from '@fendles/core/wire/shareCapture'

type Shared = { title: string; text: string; url: string }

/** What a share says, as the words of a note. */
export function sharedWords({ title, text, url }: Shared): NoteWords {
  const body = sharedNoteText({ text, url })
  const heading = collapseWhitespace(title)
  // Apps often begin the text with the title.
  const isSaid = collapseWhitespace(body).includes(heading)
  return { title: isSaid ? '' : cutText(heading, NOTE_TITLE_MAX_LENGTH), body }
}
