import { EventPage } from '../features/calendar/event/EventPage'
import { PlacePage } from '../features/places/page/PlacePage'
import { RecipePage } from '../features/recipes/page/RecipePage'
import { ArticlePage } from '../features/things/page/article/ArticlePage'
import { BookPage } from '../features/things/page/book/BookPage'
import { FilmPage } from '../features/things/page/film/FilmPage'
import { PodcastPage } from '../features/things/page/podcast/PodcastPage'
import { ProductPage } from '../features/things/page/product/ProductPage'
import type { ThingPages } from '../features/things/page/ThingScreen'
import { WebsitePage } from '../features/things/page/website/WebsitePage'

/** The pages of the kinds that have one of their own. */
export const thingPages: ThingPages = {
  article_paper: ArticlePage,
  book: BookPage,
  event: EventPage,
  movie_tv: FilmPage,
  place: PlacePage,
  podcast: PodcastPage,
  product: ProductPage,
  recipe: RecipePage,
  website: WebsitePage,
}
