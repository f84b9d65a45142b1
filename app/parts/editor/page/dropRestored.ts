import { ITEM_MARKER } from '@fendles/core/note-document/deleteLooseMarkers'
import * as Y from 'yjs'

/** A deleted character that "Undo" can bring back. */
type Deleted = { character: string; id: Y.ID }

/**
 * If somebody else writes in a line that the person has deleted, the line is restored as new text. "Undo" would bring it
 * back a second time, so this drops the deletion from the steps. The same happens if somebody else has undone it.
 */
export function dropRestored(text: Y.Text, undo: Y.UndoManager, othersOrigin: unknown): void {
  text.observe((event) => {
    const steps = [...undo.undoStack, ...undo.redoStack]
    if (event.transaction.origin !== othersOrigin || steps.length === 0) return
    const isInSteps = (id: Y.ID) => steps.some(({ deletions }) => Y.isDeleted(deletions, id))
    for (let item = text._start; item; item = item.right) {
      if (item.deleted || !event.adds(item) || !(item.content instanceof Y.ContentString)) continue
      const beside = [...deletedBeside(item, 'left').reverse(), ...deletedBeside(item, 'right')]
      const characters = beside.flatMap(charactersOf).filter(({ id }) => isInSteps(id))
      const restored = Y.createDeleteSet()
      for (const { id } of wordsIn(characters, item.content.str)) {
        const ranges = restored.clients.get(id.client) ?? []
        restored.clients.set(id.client, [...ranges, { clock: id.clock, len: 1 }])
      }
      // A step doesn't bring back what it has inserted itself.
      for (const step of restored.clients.size > 0 ? steps : []) {
        step.insertions = Y.mergeDeleteSets([step.insertions, restored])
      }
    }
  })
}

function deletedBeside(item: Y.Item, side: 'left' | 'right'): Y.Item[] {
  const found: Y.Item[] = []
  for (let next = item[side]; next?.deleted; next = next[side]) found.push(next)
  return found
}

function charactersOf({ id, content }: Y.Item): Deleted[] {
  if (!(content instanceof Y.ContentString)) return []
  return content.str
    .split('')
    .map((character, index) => ({ character, id: Y.createID(id.client, id.clock + index) }))
}

/** The characters of `words`, unless they are only a part of a word, or a space or marker of other text. */
function wordsIn(characters: readonly Deleted[], words: string): readonly Deleted[] {
  if (/^\s*$/.test(words) || ITEM_MARKER.test(words.trimStart())) return []
  const all = characters.map(({ character }) => character).join('')
  const from = all.indexOf(words)
  const to = from + words.length
  const isCut = (at: number) => /^[\p{L}\p{N}]{2}$/u.test(all.slice(Math.max(0, at - 1), at + 1))
  return from === -1 || isCut(from) || isCut(to) ? [] : characters.slice(from, to)
}
