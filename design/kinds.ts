import { type PigmentName, pigments } from './pigments'

/** The kinds of thing in a library; tasks and people have no pigment. */
export const kindPigments = {
  note: 'copper',
  recipe: 'vermillion',
  film: 'amethyst',
  book: 'ochre',
  product: 'magenta',
  place: 'viridian',
  article: 'fern',
  file: 'carmine',
  website: 'plum',
  link: 'plum',
  event: 'azure',
  podcast: 'jade',
  todo: null,
  person: null,
} as const satisfies Record<string, PigmentName | null>

export type Kind = keyof typeof kindPigments

export const kindWords: Record<Kind, string> = {
  note: 'Note',
  recipe: 'Recipe',
  film: 'Film',
  book: 'Book',
  product: 'Product',
  place: 'Place',
  article: 'Article',
  file: 'File',
  website: 'Website',
  link: 'Link',
  event: 'Event',
  podcast: 'Podcast',
  todo: 'Task',
  person: 'Person',
}

/** The same colours under the names of the library's pages, for the screens of the older theme. */
export const kindColours = {
  Notes: colourPair(kindPigments.note),
  Places: colourPair(kindPigments.place),
  Recipes: colourPair(kindPigments.recipe),
  Movies: colourPair(kindPigments.film),
  Books: colourPair(kindPigments.book),
  Products: colourPair(kindPigments.product),
  Articles: colourPair(kindPigments.article),
  Websites: colourPair(kindPigments.website),
  Events: colourPair(kindPigments.event),
}
export const podcastKindColour = colourPair(kindPigments.podcast)

export type KindColour = ReturnType<typeof colourPair>

function colourPair(station: PigmentName) {
  const { fill, tint, mark, deep } = pigments[station]
  return { station, ink: fill, tint, dark: { ink: mark, tint: deep } }
}
