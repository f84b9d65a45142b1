import type { EventTimes } from '@fendles/core/events/eventTimes'
import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { foldName } from '@fendles/core/ids/textFolding'
import { urlHost } from '@fendles/core/links/webAddress'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { resolveThingName } from '@fendles/core/things/thingNames'
import { cutText } from '@fendles/core/values/cutText'
import { groupBy } from '@fendles/core/values/groupBy'
import type { NamedThingMatch } from '@fendles/core/wire/namedThings'
import type { ReadPage } from '../links/linkReading'
import { type DataObject, isOfType } from '../links/structuredData'
import type { MentionKind } from '../mentions/mention'
import { isAboutPlace, PLACE, placeDetails, whereaboutsOf } from '../places/placeOnPage'
import { pointInLink } from '../places/pointInLink'
import type { Whereabouts } from '../places/whereabouts'
import {
  articleDetails,
  bookDetails,
  eventDetails,
  eventTimes,
  filmDetails,
  paperDetails,
  pictureOf,
  podcastDetails,
  productDetails,
  websiteDetails,
} from './detailsOnPage'
import { dateOf, offerOf, textOf } from './pageValues'

/** Something in the library that comes from a page. */
export type PageThing = {
  kind: ThingKind
  name: string
  /** Its attributes, as far as the page tells them. */
  details: Record<string, unknown>
  /** Pictures of the page by their attributes. The server has to bring them here first. */
  pictures: Readonly<Record<string, string | null | undefined>>
  /** Of an event. */
  times?: EventTimes | null
  /** Of a place. */
  where?: Whereabouts | null
  /** Every link would fill the lists of these: they need a note that is there for its link. */
  needsOwnNote: boolean
}

/**
 * What a page is about, in the order in which that counts. Recipes are read whole, and that elsewhere:
 * their pages are no articles.
 */
const SUBJECTS: { types: RegExp; kind: SubjectKind | null }[] = [
  { types: /^Recipe$/, kind: null },
  { types: /^(?:Book|Audiobook)$/, kind: 'book' },
  { types: /^(?:Movie|TVSeries|TVSeason|TVEpisode)$/, kind: 'film_show' },
  { types: /^(?:PodcastEpisode|PodcastSeries)$/, kind: 'podcast_episode' },
  { types: /^Course$/, kind: 'course' },
  { types: /Event$/, kind: 'event' },
  { types: /^(?:SoftwareApplication|MobileApplication|WebApplication|VideoGame)$/, kind: 'app' },
  { types: /^(?:Product|ProductGroup|IndividualProduct)$/, kind: 'product' },
  { types: /^ScholarlyArticle$/, kind: 'paper' },
  { types: PLACE, kind: 'place' },
]

const STORY = /^(?:News)?Article$|^BlogPosting$/

type SubjectKind = Exclude<MentionKind, 'video' | 'article' | 'website' | 'recipe' | 'other'>
type Subject = { kind: SubjectKind | null; object: DataObject }

/** What the cards of a note say about a page that it links to. */
export function mentionOnPage(page: ReadPage): { kind: MentionKind; match: NamedThingMatch } {
  const subject = subjectOf(page)
  const { object } = subject ?? {}
  return {
    kind:
      subject?.kind ?? (page.kind === 'video' || page.kind === 'article' ? page.kind : 'website'),
    match: {
      title: textOf(object?.name) ?? page.title ?? undefined,
      creator: textOf(object?.author ?? object?.director) ?? page.author?.name ?? undefined,
      site: page.siteName ?? undefined,
      durationSec: page.video?.durationSec ?? undefined,
      facts: object && {
        price: offerOf(object).price,
        startsAt: dateOf(object.startDate),
        venue: textOf(object.location),
      },
    },
  }
}

type Visit = {
  /** As it stands in the note, by which devices bring thing and note together. */
  link: string
  /** Where the person is. */
  zone: string | null
}

/** The thing that a page becomes in the library, if any. */
export function thingOnPage(read: ReadPage, { link, zone }: Visit): PageThing | null {
  const page = { ...read, url: link }
  const subject = subjectOf(page)
  const thing = subject ? aboutSubject(subject, page, zone) : aboutPageItself(page)
  if (!thing) return null
  const { siteName, title, url } = page
  const name = resolveThingName([thing.name, title, siteName]) ?? urlHost(url)
  return name ? { times: null, ...thing, name: cutText(name, NAME_MAX_LENGTH) } : null
}

type Unnamed = Omit<PageThing, 'name'> & { name?: string }

function aboutSubject(
  { kind, object }: Subject,
  page: ReadPage,
  zone: string | null,
): Unnamed | null {
  const name = textOf(object.name ?? object.headline)
  const picture = pictureOf(object, page)
  const anywhere = { name, pictures: {}, needsOwnNote: false }
  switch (kind) {
    case 'book': {
      const pictures = { coverUrl: picture }
      return { ...anywhere, kind: 'book', details: bookDetails(object), pictures }
    }
    case 'film_show': {
      // Of a page about one episode, the series is what one saves.
      const series = textOf(object.partOfSeries ?? object.partOfTVSeries) ?? name
      const pictures = { posterUrl: picture }
      const film = { ...anywhere, name: series, pictures }
      return { ...film, kind: 'movie_tv', details: filmDetails(object) }
    }
    case 'product': {
      const pictures = { imageUrl: picture }
      return { ...anywhere, kind: 'product', details: productDetails(object, page), pictures }
    }
    case 'podcast_episode':
      return { ...anywhere, kind: 'podcast', details: podcastDetails(object, page) }
    case 'place': {
      const pictures = { imageUrl: picture }
      const where = whereaboutsOf(object, page.url)
      return { ...anywhere, kind: 'place', details: placeDetails(object, page), where, pictures }
    }
    case 'paper':
      return { ...anywhere, kind: 'article_paper', details: paperDetails(object, page) }
    case 'event': {
      const times = eventTimes(object, zone)
      const details = eventDetails(object, page)
      return { name, kind: 'event', details, times, pictures: {}, needsOwnNote: true }
    }
    case 'app':
    case 'course':
      return { name, kind: 'other', details: { url: page.url }, pictures: {}, needsOwnNote: true }
    case null:
      return null
  }
}

function aboutPageItself(page: ReadPage): Unnamed | null {
  // The page of a map is about what it shows.
  if (pointInLink(page.url)) return null
  const own = { pictures: {}, needsOwnNote: true }
  switch (page.kind) {
    case 'article':
    case 'thread':
      return { ...own, kind: 'article_paper', details: articleDetails(page) }
    case 'website': {
      const pictures = { imageUrl: page.picture?.url, iconUrl: page.icon }
      // It answers, whatever it did before.
      const details = { ...websiteDetails(page), unavailable: null }
      return { ...own, kind: 'website', details, pictures }
    }
    default:
      return null
  }
}

/** Null for a page that is only about itself, or about many things at once, as the shelf of a shop. */
function subjectOf(page: ReadPage): Subject | null {
  const title = foldName(page.title ?? '')
  // Magazines show a product beside what they write, or a book by the person they talk to.
  const isStory = page.data.some((object) => isOfType(object, STORY))
  for (const { types, kind } of SUBJECTS) {
    const byName = groupBy(
      page.data.filter((object) => isOfType(object, types)),
      ({ name, headline }) => foldName(textOf(name ?? headline) ?? ''),
    )
    // The title may name "Kettle Pro" while "Kettle" stands beside it.
    const all = [...byName.entries()].sort(([a], [b]) => b.length - a.length)
    const inTitle = all.find(([name]) => name !== '' && title.includes(name))
    const isBeside = isStory && kind !== null && kind !== 'paper'
    const [, objects] = inTitle ?? (all.length === 1 && !isBeside ? all[0] : undefined) ?? []
    const object = objects && together(objects)
    if (object && (kind !== 'place' || isAboutPlace(object, page))) return { kind, object }
  }
  return null
}

/** Some pages say one half in their head and the other half further down. The first word counts. */
function together(objects: readonly DataObject[]): DataObject {
  const said = objects.toReversed().flatMap((object) => Object.entries(object))
  return Object.fromEntries(said.filter(([, value]) => value !== undefined))
}
