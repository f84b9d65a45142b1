import type { NoteId } from '@fendles/core/ids/recordId'
import { citationTag } from '@fendles/core/wire/chat'

/** As the model names notes, one or several; and our own tags, which it has no business to write. */
const NAMES = /\s?\[(?:(n\d+(?:[,;\s]+n\d+)*)|item:[^\]\n]*)\]/gi
/** Longer ones are no names of notes. */
const MAX_NAMES_LENGTH = 60

/** Turns the names that a model has for notes into ours while it writes. Others are left out. */
export function createCitations(noteIds: ReadonlyMap<string, NoteId>) {
  const cited = new Set<NoteId>()
  let held = ''

  function named(text: string): string {
    return text.replace(NAMES, (_all, names: string | undefined) => {
      const ids = (names?.match(/n\d+/gi) ?? []).flatMap(
        (name) => noteIds.get(name.toLowerCase()) ?? [],
      )
      for (const id of ids) cited.add(id)
      return ids.length > 0 ? ` ${ids.map(citationTag).join('')}` : ''
    })
  }

  return {
    cited,

    /** Gives what can be shown already: the end may be the beginning of a name. */
    add(piece: string): string {
      const text = held + piece
      const begun = /\s?\[[^\]\n]*$|\s$/.exec(text)
      const end = begun && text.length - begun.index < MAX_NAMES_LENGTH ? begun.index : text.length
      held = text.slice(end)
      return named(text.slice(0, end))
    },

    rest: () => named(held),
  }
}
