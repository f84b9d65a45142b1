import type { LibraryKind } from '@fendles/core/things/libraryKinds'
import type { PigmentName } from './pigments'

/** The kinds with an icon in `kindGlyphs`. */
export type Kind = Exclude<LibraryKind, 'org' | 'topic' | 'other'>

/** Null for kinds that are drawn in grey. */
export const kindPigments: Record<Kind, PigmentName | null> = {
  note: 'copper',
  recipe: 'vermillion',
  movie_tv: 'amethyst',
  book: 'ochre',
  product: 'magenta',
  place: 'viridian',
  article_paper: 'fern',
  file: 'carmine',
  website: 'plum',
  link: 'plum',
  event: 'azure',
  podcast: 'jade',
  task: null,
  person: null,
}
