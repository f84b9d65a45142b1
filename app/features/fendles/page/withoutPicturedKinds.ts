import { noteCovers } from '@fendles/client/reads/notes/noteCovers'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'

/** Removes kinds that have a cover: a note with a book cover doesn't need a book icon as well. */
export function withoutPicturedKinds(note: RecentNote): RecentNote {
  const pictured = new Set<string>(noteCovers(note.covers)?.shown.map(({ kind }) => kind))
  const others = note.kinds?.split(',').filter((kind) => !pictured.has(kind)) ?? []
  return { ...note, kinds: others.join(',') || null }
}
