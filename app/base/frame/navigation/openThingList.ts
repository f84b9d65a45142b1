import type { ThingKind } from '@fendles/core/things/thingKinds'
import { type Href, router } from 'expo-router'

/** The lists of the library, by the kinds that have one. */
const LISTS: Partial<Record<ThingKind, Href>> = {
  article_paper: '/library/articles',
  book: '/library/books',
  event: '/library/events',
  movie_tv: '/library/movies',
  podcast: '/library/podcasts',
  product: '/library/products',
  website: '/library/websites',
}

export const HOME: Href = '/'

/** Where the list of a kind is; Home for one without. */
export function thingListAddress(kind: ThingKind): Href {
  return LISTS[kind] ?? HOME
}

export function openThingList(kind: ThingKind): void {
  router.push(thingListAddress(kind))
}
