import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import type { WordDecoration } from '@fendles/core/editor-messages/phoneMessages'
import { type LinkedText, linkedRange } from './rangeInNote'

type LinkedThing = Pick<ThingOnNote, 'thingId' | 'kind'> & { link: LinkedText }

/** The ranges of the text that name things in the library. Skips names that were edited after they were linked. */
export function thingHighlights(content: string, things: readonly LinkedThing[]): WordDecoration[] {
  return things.flatMap(({ thingId: id, kind, link }) => {
    // Tasks aren't highlighted, because their words can be a whole line or the whole note.
    const range = kind === 'task' ? null : linkedRange(content, link)
    if (!range) return []
    const { start: from, end: to } = range
    return { look: 'thing', id, from, to, value: content.slice(from, to) }
  })
}
