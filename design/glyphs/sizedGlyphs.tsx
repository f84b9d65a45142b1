// Nothing uses this yet.

import type { ComponentProps } from 'react'
import {
  ArticlesKindIcon,
  BooksKindIcon,
  CalendarIcon,
  ChatIcon,
  EventsKindIcon,
  FendlesIcon,
  FilesKindIcon,
  HomeIcon,
  MapIcon,
  MoviesKindIcon,
  NotesKindIcon,
  PlacesKindIcon,
  PodcastsKindIcon,
  ProductsKindIcon,
  RecipesKindIcon,
  type TabGlyph,
  TasksKindIcon,
  WebsitesKindIcon,
} from './icons'

export const HomeTabGlyph = sized(HomeIcon, 22)
export const FendlesTabGlyph = sized(FendlesIcon, 22)
export const MapTabGlyph = sized(MapIcon, 22)
export const CalendarTabGlyph = sized(CalendarIcon, 22)
export const ChatTabGlyph = sized(ChatIcon, 22)

const libraryPageGlyphs = new Map([
  ['Places', sized(PlacesKindIcon, 16)],
  ['Articles', sized(ArticlesKindIcon, 16)],
  ['Notes', sized(NotesKindIcon, 16)],
  ['Tasks', sized(TasksKindIcon, 16)],
  ['Websites', sized(WebsitesKindIcon, 16)],
  ['Recipes', sized(RecipesKindIcon, 16)],
  ['Movies', sized(MoviesKindIcon, 16)],
  ['Books', sized(BooksKindIcon, 16)],
  ['Products', sized(ProductsKindIcon, 16)],
  ['Files', sized(FilesKindIcon, 16)],
  ['Events', sized(EventsKindIcon, 16)],
  ['Podcasts', sized(PodcastsKindIcon, 16)],
])

/** `page` is a name such as "Recipes". */
export function libraryPageGlyph(page: string | null) {
  return (page !== null && libraryPageGlyphs.get(page)) || null
}

function sized(Drawing: TabGlyph, size: number) {
  return (props: Omit<ComponentProps<TabGlyph>, 'size'> & { size?: number }) => (
    <Drawing size={size} {...props} />
  )
}
