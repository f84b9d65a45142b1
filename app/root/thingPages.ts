import { EventPage } from '../features/calendar/event/EventPage'
import { PlacePage } from '../features/places/page/PlacePage'
import { RecipePage } from '../features/recipes/page/RecipePage'
import { ArticlePage } from '../features/things/page/article/ArticlePage'
import { BookPage } from '../features/things/page/book/BookPage'
import { FilmPage } from '../features/things/page/film/FilmPage'
import { GenericPage } from '../features/things/page/GenericPage'
import { PodcastPage } from '../features/things/page/podcast/PodcastPage'
import { ProductPage } from '../features/things/page/product/ProductPage'
import type { ThingPages } from '../features/things/page/ThingScreen'
import { WebsitePage } from '../features/things/page/website/WebsitePage'

/** The page for each kind of thing, except tasks, which have their own route. */
export const thingPages: ThingPages = {
  article_paper: ArticlePage,
  book: BookPage,
  event: EventPage,
  movie_tv: FilmPage,
  org: GenericPage,
  other: GenericPage,
  person: GenericPage,
  place: PlacePage,
  podcast: PodcastPage,
  product: ProductPage,
  recipe: RecipePage,
  topic: GenericPage,
  website: WebsitePage,
}
