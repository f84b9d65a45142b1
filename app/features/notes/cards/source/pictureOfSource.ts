import type { NoteSource } from '@fendles/core/wire/noteSource'
import { mediaPlan } from './mediaPlan'

/** The address of the picture that represents a source. Null if our server doesn't store one. */
export function pictureOfSource(source: NoteSource | null): string | null {
  for (const block of mediaPlan(source?.media ?? [])) {
    if (block.kind === 'picture') return block.picture.url
    if (block.kind === 'video' && block.poster) return block.poster.url
  }
  return null
}
