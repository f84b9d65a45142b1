import type { NoteId } from '../ids/recordId'
import { idFrom } from '../ids/recordId'
import { noteAddress } from '../links/noteLinks'

const TAG = /\[item:([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})\]/gi
/** Includes the space before the tag, so that removing a tag doesn't leave a space before a full stop. */
const ANY_TAG = / ?\[item:([^\]\n]*)\]/g
/** A tag whose end hasn't been streamed yet. */
const BEGUN_TAG = / ?\[(?:i|it|ite|item|item:[^\]\n]*)?$/

const THIN_SPACE = '\u2009'

/** Turns the tags that cite notes into numbered links. Each note has one number. */
function citationTagsToMarkdown(text: string): string {
  const numbers = new Map<NoteId, number>()
  let lastEnd = -1
  return text.replace(TAG, (tag, id: string, start: number) => {
    const noteId = idFrom<NoteId>(id.toLowerCase())
    const number = numbers.get(noteId) ?? numbers.size + 1
    numbers.set(noteId, number)
    const space = start === lastEnd ? THIN_SPACE : ''
    lastEnd = start + tag.length
    return `${space}[${number}](${noteAddress(noteId)})`
  })
}

/** Removes all tags, even those without a valid note id, except for those of notes that `isKept` accepts. */
export function withoutCitationTags(
  text: string,
  isKept: (noteId: NoteId) => boolean = () => false,
): string {
  return text.replace(ANY_TAG, (tag, id: string) =>
    isKept(idFrom<NoteId>(id.toLowerCase())) ? tag : '',
  )
}

export function answerMarkdown(text: string, { isStreaming }: { isStreaming: boolean }): string {
  const whole = isStreaming ? text.replace(BEGUN_TAG, '') : text
  return withoutCitationTags(citationTagsToMarkdown(whole))
}
