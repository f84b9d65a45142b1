import type { NoteContextThing } from '@fendles/client/reads/noteContext'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'
import { type LinkedWords, linkedRange } from './rangeInNote'

type LinkedThing = Pick<NoteContextThing, 'thingId' | 'kind'> & { link: LinkedWords }

/** Where the words of a note name things of the library, as long as they say the same. */
export function thingMarks(content: string, things: readonly LinkedThing[]): WordDecoration[] {
  return things.flatMap(({ thingId: id, kind, link }) => {
    // The words of a task are a line with a box, or the whole note.
    const range = kind === 'task' ? null : linkedRange(content, link)
    if (!range) return []
    const { start: from, end: to } = range
    return { look: 'thing', id, from, to, value: content.slice(from, to) }
  })
}
