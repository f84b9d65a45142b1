import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { ComponentType } from 'react'
import { ArticlePage } from './article/ArticlePage'
import { BookPage } from './book/BookPage'
import { FilmPage } from './film/FilmPage'
import { GenericPage } from './GenericPage'
import { PodcastPage } from './podcast/PodcastPage'
import { ProductPage } from './product/ProductPage'
import type { ThingPageProps } from './thingPageProps'
import { WebsitePage } from './website/WebsitePage'

/** The pages of the kinds that have one of their own. */
const pages: Partial<Record<ThingKind, ComponentType<ThingPageProps>>> = {
  article_paper: ArticlePage,
  book: BookPage,
  movie_tv: FilmPage,
  podcast: PodcastPage,
  product: ProductPage,
  website: WebsitePage,
}

/** What shows a thing of this kind. */
export function thingPageOf(kind: ThingKind): ComponentType<ThingPageProps> {
  return pages[kind] ?? GenericPage
}
