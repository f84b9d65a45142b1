import type { LibraryKind } from '@fendles/core/things/libraryKinds'
import type { PigmentName } from './pigments'

/** The kinds that have an icon and a colour. The others are only shown in notes. */
export type Kind = Exclude<LibraryKind, 'org' | 'topic' | 'other'>

/** Tasks and people have no pigment colour. */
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
