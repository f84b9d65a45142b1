import { isDayKey } from '@fendles/core/dates/dayKeys'
import { type EventTimes, eventTimesOf } from '@fendles/core/events/eventTimes'
import { BOOK_SUBJECTS } from '@fendles/core/things/bookSubjects'
import type { ThingAttributes } from '@fendles/core/things/thingAttributes'
import { isRecord } from '@fendles/core/values/recordOf'
import { hasUnspacedScript } from '@fendles/core/values/unspacedScripts'
import type { ReadPage } from '../links/linkReading'
import { type DataObject, isOfType } from '../links/structuredData'
import { addressOf, countOf, dateOf, minutesOf, offerOf, textOf, textsOf } from './pageValues'

// These texts are synced to every device, so they are kept short.
const MAX_DESCRIPTION_LENGTH = 2000
const MAX_ABSTRACT_LENGTH = 5000

const WORDS_PER_MINUTE = 230
const CHARACTERS_PER_MINUTE = 450

type Details<Kind extends keyof ThingAttributes> = Omit<Partial<ThingAttributes[Kind]>, 'kind'>

export function bookDetails(book: DataObject): Details<'book'> {
  const isbn = textOf(book.isbn)?.replace(/[^\dX]/gi, '') ?? ''
  const named = [book.genre, book.about].flatMap((value) => textsOf(value) ?? [])
  const words = named.join(' | ').replace(/non-?fiction/gi, '')
  const subjects = BOOK_SUBJECTS.filter((subject) =>
    new RegExp(`\\b${subject}\\b`, 'i').test(words),
  )
  return {
    authors: textsOf(book.author),
    publishedAt: dateOf(book.datePublished),
    pageCount: countOf(book.numberOfPages),
    publisher: textOf(book.publisher),
    description: textOf(book.description, MAX_DESCRIPTION_LENGTH),
    genres: subjects.length > 0 ? subjects : undefined,
    isbn13: /^\d{13}$/.test(isbn) ? isbn : undefined,
    isbn10: /^\d{9}[\dX]$/i.test(isbn) ? isbn.toUpperCase() : undefined,
  }
}

export function filmDetails(film: DataObject): Details<'movie_tv'> {
  const isFilm = isOfType(film, /^Movie$/)
  const [season] = [film.partOfSeason].flat()
  const seasonNumber = countOf((season as DataObject | undefined)?.seasonNumber)
  const episode = countOf(film.episodeNumber)
  return {
    subtype: isFilm ? 'film' : 'series',
    year: countOf(dateOf(film.datePublished ?? film.dateCreated ?? film.startDate)),
    director: textOf(film.director),
    genres: textsOf(film.genre),
    runtimeMinutes: isFilm ? minutesOf(film.duration) : undefined,
    seasons: countOf(film.numberOfSeasons),
    cast: textsOf(film.actor ?? film.actors),
    position: episode && seasonNumber ? { season: seasonNumber, episode } : undefined,
  }
}

export function productDetails(product: DataObject, page: ReadPage): Details<'product'> {
  const { price, merchant, availability } = offerOf(product)
  const variant = [textOf(product.color), textOf(product.size)].filter(Boolean).join(', ')
  return {
    price,
    merchant: merchant ?? page.siteName ?? undefined,
    availability,
    productUrl: page.url,
    brand: textOf(product.brand),
    model: textOf(product.model),
    variants: variant ? [variant] : undefined,
    serialNumber: textOf(product.serialNumber),
  }
}

export function podcastDetails(episode: DataObject, page: ReadPage): Details<'podcast'> {
  const isEpisode = !isOfType(episode, /^PodcastSeries$/)
  const show = isEpisode ? (episode.partOfSeries ?? episode.isPartOf) : episode.name
  return {
    subtype: isEpisode ? 'episode' : 'show',
    showName: textOf(show) ?? page.siteName ?? undefined,
    episodeNumber: countOf(episode.episodeNumber),
    durationMinutes: minutesOf(episode.duration ?? episode.timeRequired),
    publishedAt: dateOf(episode.datePublished),
    audioUrl: page.url,
  }
}

export function paperDetails(paper: DataObject, page: ReadPage): Details<'article_paper'> {
  const pages = Number(textOf(paper.pageEnd)) - Number(textOf(paper.pageStart)) + 1
  return {
    subtype: 'paper',
    publisher: textOf(paper.publisher) ?? page.siteName ?? undefined,
    authors: textsOf(paper.author),
    publishedAt: dateOf(paper.datePublished),
    venue: textOf(paper.isPartOf),
    abstract: textOf(paper.abstract ?? paper.description, MAX_ABSTRACT_LENGTH),
    pageCount: countOf(paper.numberOfPages) ?? countOf(pages),
    sourceUrl: page.url,
  }
}

export function articleDetails(page: ReadPage): Details<'article_paper'> {
  const author = page.author?.name ?? page.author?.handle
  const article = page.data.find((object) => isOfType(object, /Article$|Posting$|Report$/))
  return {
    subtype: page.kind === 'thread' ? 'post' : 'article',
    publisher: page.siteName ?? undefined,
    authors: textsOf(article?.author) ?? (author ? [author] : undefined),
    // `page.publishedAt` is only the fallback, because it turns "2026-03-01" into midnight UTC,
    // which is still February 28 in America.
    publishedAt: dateOf(article?.datePublished) ?? page.publishedAt ?? undefined,
    readingMinutes: readingMinutes(page.text),
    sourceUrl: page.url,
  }
}

function readingMinutes(text: string): number | undefined {
  let minutes = 0
  for (const word of text.split(/\s+/)) {
    minutes += hasUnspacedScript(word) ? word.length / CHARACTERS_PER_MINUTE : 1 / WORDS_PER_MINUTE
  }
  return text === '' ? undefined : Math.max(1, Math.round(minutes))
}

export function websiteDetails(page: ReadPage): Details<'website'> {
  return {
    url: page.url,
    siteName: page.siteName ?? undefined,
    description: textOf(page.description, MAX_DESCRIPTION_LENGTH),
  }
}

export function eventDetails(event: DataObject, page: ReadPage): Details<'event'> {
  const [offer] = [event.offers].flat()
  const ticketRef = isRecord(offer) ? addressOf(offer, page.url) : undefined
  return { venueName: textOf(event.location), link: page.url, ticketRef }
}

/** `zone` is the person's time zone. It is used if the page gives none. */
export function eventTimes(event: DataObject, zone: string | null): EventTimes | null {
  const [from, until] = [dateOf(event.startDate), dateOf(event.endDate)]
  const hasNoDay = from !== undefined && from.length < 'yyyy-mm-dd'.length
  if (!from || hasNoDay) return null
  if (!isDayKey(from)) {
    const startsAt = from
    const times =
      eventTimesOf({ startsAt, endsAt: until }, zone) ?? eventTimesOf({ startsAt }, zone)
    // Saved without a time zone, so that each device shows the event in the time zone of that device.
    return times && { ...times, timezone: null }
  }
  const lastDay = until?.slice(0, 10)
  const day = { allDay: true as const, day: from }
  return eventTimesOf({ ...day, lastDay }, zone) ?? eventTimesOf(day, zone)
}

export function pictureOf(thing: DataObject | null, page: ReadPage): string | undefined {
  return (
    page.picture?.url ??
    (thing ? addressOf(thing.image ?? thing.thumbnailUrl, page.url) : undefined)
  )
}
