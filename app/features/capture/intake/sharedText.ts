import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import { NOTE_TITLE_MAX_LENGTH } from '@fendles/core/ids/limits'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { sharedNoteText } from '@fendles/core/wire/shareCapture'

type Shared = { title: string; text: string; url: string }

/** What a share says, as the words of a note. */
export function sharedText({ title, text, url }: Shared): NoteTexts {
  const body = sharedNoteText({ text, url })
  const heading = collapseWhitespace(title)
  if (says(body, heading)) return { title: '', body }
  // Some apps hand over a whole post as its title.
  const isTitle = heading.length <= NOTE_TITLE_MAX_LENGTH
  return isTitle
    ? { title: heading, body }
    : { title: '', body: sharedNoteText({ title, text, url }) }
}

/** Apps often put the title into the text. That an address has it too, as in "/wiki/Berlin", is nothing said. */
function says(body: string, heading: string): boolean {
  const isWords = /[\p{L}\p{N}]/u.test(heading) && !/^https?:/i.test(heading)
  if (!isWords) return body.includes(heading)
  return spaced(body.replace(/https?:\S+/gi, ' ')).includes(spaced(heading))
}

// "C" is another word than "C++" and "C#".
const WORD = /[\p{L}\p{M}\p{N}]+(?:[+#]+(?![\p{L}\p{N}]))?/gu

/** Words alone, so that "Rain" isn't found in "Rainbow". */
function spaced(text: string): string {
  return ` ${(text.match(WORD) ?? []).join(' ')} `
}
