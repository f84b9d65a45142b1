import type { NoteId } from '@fendles/core/ids/recordId'
import { citationTag } from '@fendles/core/wire/chat'

/** References to notes, such as [n1] or [n1, n2], and our own citation tags, which the model must not write. */
const REFERENCES = /\s?\[(?:(n\d+(?:[,;\s]+n\d+)*)|item:[^\]\n]*)\]/gi
/** Longer text in brackets isn't a reference. */
const MAX_REFERENCE_LENGTH = 200

/** Replaces the model's references to notes with citation tags while the answer is streamed. */
export function createCitations(noteIds: ReadonlyMap<string, NoteId>) {
  const cited = new Set<NoteId>()
  let unsent = ''

  function replaceReferences(text: string): string {
    return text.replace(REFERENCES, (_all, names: string | undefined) => {
      const ids = (names?.match(/n\d+/gi) ?? []).flatMap(
        (name) => noteIds.get(name.toLowerCase()) ?? [],
      )
      for (const id of ids) cited.add(id)
      return ids.length > 0 ? ` ${ids.map(citationTag).join('')}` : ''
    })
  }

  return {
    cited,

    /** Holds back the end of the text if it may be the beginning of a reference. */
    add(piece: string): string {
      const text = unsent + piece
      const begun = /\s?\[[^\]\n]*$|\s$/.exec(text)
      const end =
        begun && text.length - begun.index < MAX_REFERENCE_LENGTH ? begun.index : text.length
      unsent = text.slice(end)
      return replaceReferences(text.slice(0, end))
    },

    rest: () => replaceReferences(unsent),
  }
}
