import {
  ArticlesKindIcon,
  BooksKindIcon,
  BrokenLinkIcon,
  CoursesKindIcon,
  EmailIcon,
  EventsKindIcon,
  type Glyph,
  LinkIcon,
  MoviesKindIcon,
  OrganisationIcon,
  PhoneIcon,
  PlacesKindIcon,
  PodcastsKindIcon,
  ProductsKindIcon,
  RecipesKindIcon,
  TopicIcon,
  UserIcon,
  VideoSourceIcon,
  WebsitesKindIcon,
  WifiIcon,
} from '@fendles/design/glyphs/icons'
import type { ThingCardKind } from '../noteCardKinds'
import type { NoteThing } from './noteThings'

const cardGlyphs: Record<ThingCardKind, Glyph> = {
  video: VideoSourceIcon,
  article: ArticlesKindIcon,
  podcast_episode: PodcastsKindIcon,
  course: CoursesKindIcon,
  book: BooksKindIcon,
  film_show: MoviesKindIcon,
  recipe: RecipesKindIcon,
  place: PlacesKindIcon,
  event: EventsKindIcon,
  product: ProductsKindIcon,
  app: WebsitesKindIcon,
  other: LinkIcon,
  mentioned: UserIcon,
}

export const specialGlyphs = {
  broken: BrokenLinkIcon,
  wifi: WifiIcon,
  phone: PhoneIcon,
  email: EmailIcon,
} satisfies Record<string, Glyph>

export function thingGlyph({ cardKind, saved }: NoteThing): Glyph {
  if (saved?.kind === 'org') return OrganisationIcon
  return saved?.kind === 'topic' ? TopicIcon : cardGlyphs[cardKind]
}
