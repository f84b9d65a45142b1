import { noteCovers } from '@fendles/client/reads/noteCovers'
import type { RecentNote } from '@fendles/client/reads/recentNotes'

/** Removes the kinds that the note's covers already show, so that no icon repeats them. */
export function withoutPicturedKinds(note: RecentNote): RecentNote {
  const pictured = new Set<string>(noteCovers(note.covers)?.shown.map(({ kind }) => kind))
  const others = note.kinds?.split(',').filter((kind) => !pictured.has(kind)) ?? []
  return { ...note, kinds: others.join(',') || null }
}
