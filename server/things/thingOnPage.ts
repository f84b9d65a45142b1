import type { EventTimes } from '@fendles/core/events/eventTimes'
import { foldName, wordFinder } from '@fendles/core/ids/textFolding'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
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

export type PageThing = {
  kind: ThingKind
  name: string
  details: Record<string, unknown>
  /** Addresses of the page's pictures, by attribute. The server must copy them before they can be used. */
  pictures: Readonly<Record<string, string | null | undefined>>
  /** Only for events. */
  times?: EventTimes | null
  /** Only for places. */
  where?: Whereabouts | null
  /**
   * Save this only for a note that was made for the link. Otherwise every link in any note would fill the lists of
   * articles, websites and events.
   */
  needsOwnNote: boolean
}

/** What a page can be about, in order of priority. Recipes have no kind here, because `recipes/` reads them. */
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

const STORY = /(?<!Scholarly)Article$|BlogPosting$/

/** Shorter words, such as "the", are in many titles. */
const MIN_WORD_LENGTH = 4

type SubjectKind = Exclude<MentionKind, 'video' | 'article' | 'website' | 'recipe' | 'other'>
type Subject = { kind: SubjectKind | null; object: DataObject }

/** What the card of a link says about its page. */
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

type LinkContext = {
  /** The link as written in the note. Devices use it to match the thing to the note. */
  link: string
  /** The person's time zone. */
  zone: string | null
}

export function thingOnPage(read: ReadPage, { link, zone }: LinkContext): PageThing | null {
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
  const forAnyNote = { name, pictures: {}, needsOwnNote: false }
  switch (kind) {
    case 'book': {
      const pictures = { coverUrl: picture }
      return { ...forAnyNote, kind: 'book', details: bookDetails(object), pictures }
    }
    case 'film_show': {
      // For a page about one episode, saves the series.
      const series = textOf(object.partOfSeries ?? object.partOfTVSeries) ?? name
      const pictures = { posterUrl: picture }
      const film = { ...forAnyNote, name: series, pictures }
      return { ...film, kind: 'movie_tv', details: filmDetails(object) }
    }
    case 'product': {
      const pictures = { imageUrl: picture }
      return { ...forAnyNote, kind: 'product', details: productDetails(object, page), pictures }
    }
    case 'podcast_episode':
      return { ...forAnyNote, kind: 'podcast', details: podcastDetails(object, page) }
    case 'place': {
      const pictures = { imageUrl: picture }
      const where = whereaboutsOf(object, page.url)
      return { ...forAnyNote, kind: 'place', details: placeDetails(object, page), where, pictures }
    }
    case 'paper':
      return { ...forAnyNote, kind: 'article_paper', details: paperDetails(object, page) }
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
  // For a map link, `saveOwnThing` saves the place that it shows.
  if (pointInLink(page.url)) return null
  const forOwnNote = { pictures: {}, needsOwnNote: true }
  switch (page.kind) {
    case 'article':
    case 'thread':
      return { ...forOwnNote, kind: 'article_paper', details: articleDetails(page) }
    case 'website': {
      const pictures = { imageUrl: page.picture?.url, iconUrl: page.icon }
      // The page has been read, so an earlier "unavailable" is cleared.
      const details = { ...websiteDetails(page), unavailable: null }
      return { ...forOwnNote, kind: 'website', details, pictures }
    }
    default:
      return null
  }
}

/**
 * The thing that a page is about. Null if it is about nothing in particular or about many things, like a page of
 * search results in a shop.
 */
function subjectOf(page: ReadPage): Subject | null {
  const isInTitle = wordFinder(page.title ?? '')
  const stories = page.data.filter((object) => isOfType(object, STORY))
  const headlines = stories.map(({ headline }) => foldName(textOf(headline) ?? ''))
  const isWordInTitle = (word: string) => word.length >= MIN_WORD_LENGTH && isInTitle(word)
  // Articles often show a product, book or event that isn't their subject.
  const isSideContent = (name: string) =>
    stories.length > 0 ||
    (page.kind === 'article' && name !== '' && !name.split(' ').some(isWordInTitle))
  for (const { types, kind } of SUBJECTS) {
    const isAbout = (object: DataObject) =>
      isOfType(object, types) || (kind === 'podcast_episode' && isEpisode(object, page))
    const byName = groupBy(page.data.filter(isAbout), ({ name, headline }) =>
      foldName(textOf(name ?? headline) ?? ''),
    )
    // Some magazines sell every article, as a product with its headline.
    if (kind === 'product') for (const headline of headlines) byName.delete(headline)
    // Longest names first, because the title may say "Kettle Pro" while the page also lists "Kettle".
    const all = [...byName.entries()].sort(([a], [b]) => b.length - a.length)
    const inTitle = all.find(([name]) => isInTitle(name))
    const only = all.length === 1 ? all[0] : undefined
    const canBeSideContent = kind !== null && kind !== 'paper'
    const isSubject = only && !(canBeSideContent && isSideContent(only[0]))
    const [, objects] = inTitle ?? (isSubject ? only : undefined) ?? []
    const object = objects && mergeDescriptions(objects)
    if (object && (kind !== 'place' || isAboutPlace(object, page))) return { kind, object }
  }
  return null
}

/** Some podcast apps describe an episode as a recording that is part of a show. */
const isEpisode = (object: DataObject, { kind }: ReadPage) =>
  kind === 'audio' && isOfType(object, /^AudioObject$/) && object.isPartOf !== undefined

/** Merges several descriptions of the same thing into one. If they disagree about a property, the first one wins. */
function mergeDescriptions(objects: readonly DataObject[]): DataObject {
  const fields = objects.toReversed().flatMap((object) => Object.entries(object))
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined))
}
