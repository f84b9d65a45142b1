import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import type { ThingAttributes } from '@fendles/core/things/thingAttributes'
import { cutText } from '@fendles/core/values/cutText'
import { isRecord } from '@fendles/core/values/recordOf'
import type { NamedThingMatch } from '@fendles/core/wire/namedThings'
import type { ReadPage } from '../links/linkReading'
import { type DataObject, isOfType, textIn } from '../links/structuredData'
import type { MentionKind } from './mention'

/** What a page says of the one thing that it is about. */
type PageKind = { types: RegExp; kind: MentionKind }

/** Recipes aren't among them, as theirs have to be read whole first. */
const PAGE_KINDS: PageKind[] = [
  { types: /^Book$/, kind: 'book' },
  { types: /^(?:Movie|TVSeries|TVSeason|TVEpisode)$/, kind: 'film_show' },
  { types: /^(?:PodcastEpisode|PodcastSeries)$/, kind: 'podcast_episode' },
  { types: /^Course$/, kind: 'course' },
  { types: /Event$/, kind: 'event' },
  { types: /^(?:SoftwareApplication|MobileApplication|WebApplication|VideoGame)$/, kind: 'app' },
  { types: /^(?:Product|ProductGroup)$/, kind: 'product' },
  { types: /^ScholarlyArticle$/, kind: 'paper' },
]

/** A thing that is worth a place of its own in the library. */
export type ThingToSave = {
  [Kind in 'book' | 'movie_tv' | 'product']: {
    kind: Kind
    name: string
    attributes: Omit<Partial<ThingAttributes[Kind]>, 'kind'>
  }
}['book' | 'movie_tv' | 'product']

type PageFindings = { kind: MentionKind; match: NamedThingMatch; save: ThingToSave | null }

export function thingOnPage(page: ReadPage): PageFindings {
  const found = PAGE_KINDS.flatMap(({ types, kind }) => {
    const object = page.data.find((one) => isOfType(one, types))
    return object ? [{ kind, object }] : []
  })[0]
  const name = (found && textIn(found.object.name, 'name')) ?? page.title
  const author = found && textIn(found.object.author ?? found.object.director, 'name')
  return {
    kind: found?.kind ?? kindOf(page),
    match: {
      title: name ?? undefined,
      creator: author ?? page.author?.name ?? undefined,
      site: page.siteName ?? undefined,
      durationSec: page.video?.durationSec ?? undefined,
      facts: found && factsOf(found.object),
    },
    save:
      found && name ? thingToSave(found.kind, cutText(name, NAME_MAX_LENGTH), found.object) : null,
  }
}

function kindOf({ kind }: ReadPage): MentionKind {
  return kind === 'video' || kind === 'article' ? kind : 'website'
}

function thingToSave(kind: MentionKind, name: string, object: DataObject): ThingToSave | null {
  const author = textIn(object.author, 'name')
  const year = Number(textIn(object.datePublished ?? object.dateCreated, 'name')?.slice(0, 4))
  switch (kind) {
    case 'book': {
      const attributes = {
        authors: author ? [author] : undefined,
        isbn13: textIn(object.isbn, 'name') ?? undefined,
      }
      return { kind: 'book', name, attributes }
    }
    case 'film_show': {
      const attributes = {
        subtype: isOfType(object, /^Movie$/) ? ('film' as const) : ('series' as const),
        year: year || undefined,
        director: textIn(object.director, 'name') ?? undefined,
      }
      return { kind: 'movie_tv', name, attributes }
    }
    case 'product': {
      const attributes = {
        price: priceOf(object) ?? undefined,
        brand: textIn(object.brand, 'name') ?? undefined,
      }
      return { kind: 'product', name, attributes }
    }
    default:
      return null
  }
}

function factsOf(object: DataObject): NamedThingMatch['facts'] {
  return {
    price: priceOf(object) ?? undefined,
    startsAt: textIn(object.startDate, 'name') ?? undefined,
    venue: textIn(object.location, 'name') ?? undefined,
  }
}

function priceOf({ offers }: DataObject): { amount: number; currency: string } | null {
  const [offer] = [offers].flat()
  if (!isRecord(offer)) return null
  const { price, lowPrice, priceCurrency } = offer
  const amount = Number(price ?? lowPrice ?? Number.NaN)
  const isKnown = amount >= 0 && typeof priceCurrency === 'string' && priceCurrency.length === 3
  return isKnown ? { amount, currency: priceCurrency } : null
}
