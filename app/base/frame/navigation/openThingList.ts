import type { FendleId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { Href } from 'expo-router'
import { mapAddress } from './openMap'
import { openPage } from './openPage'

/** Keyed by the list's name in URLs. */
const LISTS = {
  articles: 'article_paper',
  books: 'book',
  events: 'event',
  movies: 'movie_tv',
  podcasts: 'podcast',
  products: 'product',
  recipes: 'recipe',
  websites: 'website',
} satisfies Record<string, ThingKind>

export type ListedKind = (typeof LISTS)[keyof typeof LISTS]

export const HOME: Href = '/'

export function kindOfList(name: string): ListedKind | null {
  return new Map<string, ListedKind>(Object.entries(LISTS)).get(name) ?? null
}

/** The address of Home if the kind has no list. */
export function thingListAddress(kind: ThingKind, fendleId?: FendleId): Href {
  if (kind === 'place') return mapAddress({ fendleId, asList: true })
  const [list] = Object.entries(LISTS).find(([, listed]) => listed === kind) ?? []
  if (list === undefined) return HOME
  return { pathname: '/library/[list]', params: { list, ...(fendleId && { fendle: fendleId }) } }
}

export function openThingList(kind: ListedKind, fendleId?: FendleId): void {
  openPage(thingListAddress(kind, fendleId))
}
