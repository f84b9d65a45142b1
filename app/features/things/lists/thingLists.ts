import type { ComponentType } from 'react'
import type { ListedKind } from '../../../base/frame/navigation/openThingList'
import type { ListTable } from '../../../parts/lists/listTable'
import { publicationTime } from '../../../parts/things/articleByline'
import { shelfNouns } from '../../../parts/things/shelfNouns'
import { BookTile } from './BookTile'
import { eventDate, eventStatus } from './eventDates'
import { FilmTile } from './FilmTile'
import { ArticleRow, EventRow, PodcastRow, ProductRow, WebsiteRow } from './ThingRows'
import { added, attributesOf, fendle, sinceState, stateOf, type ThingField } from './thingFields'
import type { ThingInList, ThingInListProps } from './thingInList'
import { authorsOf, nameInList } from './thingWording'

type ThingList = {
  /** What sorts and filters the list, besides fendle, name and the time of saving. */
  fields: readonly ThingField[]
  /** A field of its own by which the list is sorted at first. */
  sortedBy?: string
  /** Each is a tile with a picture. */
  areTiles?: true
  Thing: ComponentType<ThingInListProps>
  /** Heads the empty list in place of "No books yet". */
  nothingYet?: string
  /** How things come into the list, for somebody who has none yet. */
  comesFrom: string
}

/** The kinds that have a list of their own, with all in which these differ. */
export const thingLists: Record<ListedKind, ThingList> = {
  book: {
    fields: [
      stateOf('book'),
      {
        id: 'author',
        kind: 'name',
        label: 'Author',
        sort: 'Author',
        valueOf: (thing) => authorsOf(thing, 'book')[0] ?? null,
      },
      sinceState('read', 'Date finished'),
      {
        id: 'published',
        kind: 'time',
        label: 'Published',
        sort: 'Publication date',
        valueOf: (thing) => publicationTime(attributesOf(thing, 'book').publishedAt),
      },
      {
        id: 'pages',
        kind: 'number',
        label: 'Pages',
        sort: 'Pages',
        valueOf: (thing) => attributesOf(thing, 'book').pageCount,
      },
    ],
    areTiles: true,
    Thing: BookTile,
    comesFrom: 'Books land here once Fendles recognises one in what you save.',
  },
  movie_tv: {
    fields: [
      stateOf('movie_tv'),
      sinceState('watched', 'Date watched'),
      {
        id: 'year',
        kind: 'number',
        largestFirst: true,
        label: 'Release year',
        sort: 'Release year',
        valueOf: (thing) => attributesOf(thing, 'movie_tv').year,
      },
      {
        id: 'runtime',
        kind: 'number',
        label: 'Length',
        sort: 'Length',
        valueOf: (thing) => attributesOf(thing, 'movie_tv').runtimeMinutes,
      },
    ],
    areTiles: true,
    Thing: FilmTile,
    comesFrom: 'Films and series land here once Fendles recognises one in what you save.',
  },
  article_paper: {
    fields: [
      stateOf('article_paper'),
      {
        id: 'author',
        kind: 'name',
        label: 'Author',
        sort: 'Author',
        valueOf: (thing) => authorsOf(thing, 'article_paper')[0] ?? null,
      },
      {
        id: 'minutes',
        kind: 'number',
        label: 'Reading time',
        sort: 'Reading time',
        valueOf: (thing) => attributesOf(thing, 'article_paper').readingMinutes,
      },
    ],
    Thing: ArticleRow,
    comesFrom: 'Save a link to an article or a paper, and it lands here.',
  },
  website: {
    fields: [stateOf('website')],
    Thing: WebsiteRow,
    comesFrom: 'Save a link to a site, and it lands here.',
  },
  podcast: {
    fields: [stateOf('podcast')],
    Thing: PodcastRow,
    nothingYet: 'Nothing saved yet',
    comesFrom: 'Save a link to a podcast or an episode, and it lands here.',
  },
  product: {
    fields: [
      stateOf('product'),
      {
        id: 'price',
        kind: 'number',
        label: 'Price',
        sort: 'Price',
        valueOf: (thing) => attributesOf(thing, 'product').price?.amount,
      },
    ],
    Thing: ProductRow,
    comesFrom: 'Save a link to something in a shop, and it lands here.',
  },
  event: {
    fields: [eventStatus, eventDate],
    sortedBy: eventDate.id,
    Thing: EventRow,
    nothingYet: 'Nothing saved yet',
    comesFrom: 'Events land here once Fendles recognises one in what you save.',
  },
}

function nameOf(kind: ListedKind): ThingField {
  return {
    id: 'name',
    kind: 'name',
    label: 'Name',
    sort: 'Title',
    valueOf: (thing) => nameInList(thing, kind),
  }
}

const TABLES = new Map<ListedKind, ListTable<ThingInList>>()

/** One for good: another one would arrange the whole list anew. */
export function tableOf(kind: ListedKind): ListTable<ThingInList> {
  const { fields, sortedBy = added.id } = thingLists[kind]
  const table = TABLES.get(kind) ?? {
    name: `things:${kind}`,
    noun: shelfNouns[kind],
    fields: [added, nameOf(kind), ...fields, fendle],
    sortedBy,
    groups: ['state', 'fendle'],
  }
  TABLES.set(kind, table)
  return table
}
