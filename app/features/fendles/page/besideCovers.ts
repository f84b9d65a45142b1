import { noteCovers } from '@fendles/client/reads/noteCovers'
import type { RecentNote } from '@fendles/client/reads/recentNotes'

/** The note without the kinds that its covers show already: their glyphs would say them again. */
export function besideCovers(note: RecentNote): RecentNote {
  const pictured = new Set<string>(noteCovers(note.covers)?.shown.map(({ kind }) => kind))
  const others = note.kinds?.split(',').filter((kind) => !pictured.has(kind)) ?? []
  return { ...note, kinds: others.join(',') || null }
}
