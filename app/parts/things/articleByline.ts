import type { SavedThing } from '@fendles/client/reads/savedThings'
import { monthKeyOfDay, yearOfMonth } from '@fendles/core/dates/dayKeys'
import { monthName } from '@fendles/core/dates/dayWording'
import { storedInstant } from '@fendles/core/dates/isoInstant'
import { dayKeyInZone, isDayKey } from '@fendles/core/dates/zones'
import { factLine } from '@fendles/core/wording/factLine'

export type ArticleAttributes = Extract<SavedThing['attributes'], { kind: 'article_paper' }>

export function articleByline(article: ArticleAttributes, zone: string): string | null {
  const { subtype, publisher, venue, publishedAt, readingMinutes = 0, pageCount = 0 } = article
  const author = article.authors?.find((name) => name.trim() !== '')
  const reading = readingMinutes > 0 && `${readingMinutes} min read`
  if (subtype !== 'paper') {
    return factLine([publisher, author, publicationDay(publishedAt, zone), reading])
  }
  const year = publicationYear(publishedAt)
  return factLine([
    author,
    venue?.trim() || publisher,
    year,
    pageCount > 0 && `${pageCount} p`,
    reading,
  ])
}

/** "5 Mar 2024", or just "2024" for a date without a day. */
function publicationDay(date: string | undefined, zone: string): string | null {
  const text = date?.trim() ?? ''
  if (isDayKey(text)) return dateOf(text)
  const instant = /^\d{4}-\d{2}-\d{2}/.test(text) ? storedInstant(text) : null
  return instant === null ? publicationYear(text) : dateOf(dayKeyInZone(new Date(instant), zone))
}

export function publicationYear(date: string | undefined): string | null {
  return /(?<!\d)\d{4}(?!\d)/.exec(date ?? '')?.[0] ?? null
}

/**
 * The publication time in the format of stored times, for sorting. An incomplete date counts as its first day: "2024"
 * as 1 January.
 */
export function publicationTime(date: string | undefined): string | null {
  const text = date?.trim() ?? ''
  const days = [text.slice(0, 10), `${text.slice(0, 7)}-01`, `${publicationYear(text)}-01-01`]
  const day = days.find(isDayKey)
  // Noon UTC falls on this day in almost every time zone.
  return day ? `${day}T12:00:00.000000Z` : null
}

function dateOf(day: string): string {
  const month = monthKeyOfDay(day)
  return `${Number(day.slice(8))} ${monthName(month).slice(0, 3)} ${yearOfMonth(month)}`
}
