import type { Kind } from '../kinds'
import {
  ArticlesKindIcon,
  BooksKindIcon,
  EventsKindIcon,
  FilesKindIcon,
  type Glyph,
  ImageSourceIcon,
  LinkIcon,
  MoviesKindIcon,
  NotesKindIcon,
  PageSourceIcon,
  PlacesKindIcon,
  PodcastsKindIcon,
  ProductsKindIcon,
  RecipesKindIcon,
  RecordingSourceIcon,
  TasksKindIcon,
  UserIcon,
  VideoSourceIcon,
  WebsitesKindIcon,
} from './icons'

export const kindGlyphs: Record<Kind, Glyph> = {
  note: NotesKindIcon,
  recipe: RecipesKindIcon,
  movie_tv: MoviesKindIcon,
  book: BooksKindIcon,
  product: ProductsKindIcon,
  place: PlacesKindIcon,
  article_paper: ArticlesKindIcon,
  file: FilesKindIcon,
  website: WebsitesKindIcon,
  link: LinkIcon,
  event: EventsKindIcon,
  podcast: PodcastsKindIcon,
  task: TasksKindIcon,
  person: UserIcon,
}

/** What a note was made from. */
export const sourceGlyphs = {
  recording: RecordingSourceIcon,
  video: VideoSourceIcon,
  image: ImageSourceIcon,
  page: PageSourceIcon,
} satisfies Record<string, Glyph>
