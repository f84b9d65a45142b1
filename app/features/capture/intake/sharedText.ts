import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import { SHARED_TITLE_MAX_LENGTH } from '@fendles/core/ids/limits'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { shareSheetText } from '@fendles/core/wire/shareCapture'

type Shared = { title: string; text: string; url: string }

export function sharedText({ title, text, url }: Shared): NoteTexts {
  const body = shareSheetText({ text, url })
  const heading = collapseWhitespace(title)
  if (containsTitle(body, heading)) return { title: '', body }
  // Some apps send a whole post as the title.
  const isTitle = heading.length <= SHARED_TITLE_MAX_LENGTH
  return isTitle
    ? { title: heading, body }
    : { title: '', body: shareSheetText({ title, text, url }) }
}

/** Whether the text already contains the title. "Berlin" in a web address such as "/wiki/Berlin" doesn't count. */
function containsTitle(body: string, heading: string): boolean {
  const isWords = /[\p{L}\p{N}]/u.test(heading) && !/^https?:/i.test(heading)
  if (!isWords) return body.includes(heading)
  return wordsOnly(body.replace(/https?:\S+/gi, ' ')).includes(wordsOnly(heading))
}

// "C", "C++" and "C#" are different words.
const WORD = /[\p{L}\p{M}\p{N}]+(?:[+#]+(?![\p{L}\p{N}]))?/gu

/** The words of a text with a space on each side, so that " Rain " isn't found in " Rainbow ". */
function wordsOnly(text: string): string {
  return ` ${(text.match(WORD) ?? []).join(' ')} `
}
