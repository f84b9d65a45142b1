import type { NoteContextThing } from '@fendles/client/reads/noteContext'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'

type LinkedThing = Pick<NoteContextThing, 'thingId' | 'kind'> & {
  link: Pick<NoteContextThing['link'], 'anchorStart' | 'anchorEnd' | 'anchorText'>
}

/** Where the words of a note name things of the library, as long as they say the same. */
export function thingMarks(content: string, things: readonly LinkedThing[]): WordDecoration[] {
  return things.flatMap(({ thingId: id, kind, link }) => {
    const { anchorStart: from, anchorEnd: to, anchorText: value } = link
    // The words of a task are a line with a box, or the whole note.
    if (kind === 'task' || from === null || to === null || !value) return []
    return content.slice(from, to) === value ? { look: 'thing', id, from, to, value } : []
  })
}
