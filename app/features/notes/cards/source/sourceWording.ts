import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { shortAddress } from '@fendles/core/links/shortAddress'
import { sourceTabLabel } from '@fendles/core/links/sourceLabels'
import { urlHost } from '@fendles/core/links/webAddress'
import type { NoteSource, SourceFailure, SourceKind } from '@fendles/core/wire/noteSource'
import { count } from '@fendles/core/wording/count'
import { formatClock } from '@fendles/core/wording/formatClock'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { isVideo, mediaPlan } from './mediaPlan'

const NOUNS: Partial<Record<SourceKind, string>> = {
  video: 'video',
  article: 'page',
  website: 'page',
  audio: 'recording',
  file: 'file',
  profile: 'profile',
}

function nounOf({ kind }: NoteSource): string {
  return (kind && NOUNS[kind]) ?? 'post'
}

/** "YouTube · 12:40", "Instagram · 3 photos, 1 video". */
export function sourceChipLabel(source: NoteSource): string {
  const extent = extentOf(source)
  return [sourceTabLabel(source), ...(extent ? [extent] : [])].join(SEPARATOR)
}

function extentOf({ kind, durationSec, media }: NoteSource): string | null {
  const plan = mediaPlan(media)
  const videos = plan.filter(isVideo)
  const photos = plan.length - videos.length
  const seconds = durationSec || videos[0]?.durationSec
  const duration = seconds ? formatClock(seconds) : null
  if (kind === 'video' || kind === 'audio') return duration
  const isPost = kind === null || kind === 'image_post' || kind === 'carousel' || kind === 'thread'
  if (!isPost) return null
  if (plan.length === 0) return kind === 'image_post' ? 'Photo' : null
  if (plan.length === 1) return photos === 1 ? 'Photo' : duration
  const counts = [
    photos > 0 && count(photos, 'photo'),
    videos.length > 0 && count(videos.length, 'video'),
  ]
  return counts.filter(Boolean).join(', ')
}

export function sourceTitle({ title, caption, author, url }: NoteSource): string {
  const [firstLine = ''] = (caption ?? '').split('\n').map(collapseWhitespace).filter(Boolean)
  return (
    collapseWhitespace(title ?? '') ||
    firstLine ||
    handleOf(author) ||
    collapseWhitespace(author?.name ?? '') ||
    // Includes the path, because the card's tab already shows the site.
    shortAddress(url)
  )
}

/** Null if the title is already the author's name. */
export function sourceByline(source: NoteSource): string | null {
  const { author } = source
  const person = collapseWhitespace(author?.name ?? '') || handleOf(author)
  return person && !isSameTitle(person, sourceTitle(source)) ? person : null
}

function handleOf(author: NoteSource['author']): string {
  const handle = collapseWhitespace(author?.handle ?? '').replace(/^@+/, '')
  return handle && `@${handle}`
}

function isSameTitle(one: string, other: string): boolean {
  const [first, second] = [one, other].map((text) =>
    collapseWhitespace(text.toLowerCase().replace(/^(?:www\.|@)/, '')),
  )
  return first === second
}

export function sourceReadingLine(source: NoteSource): string {
  const isHeard = source.kind === 'video' || source.kind === 'audio'
  return `${isHeard ? 'Transcribing' : 'Reading'} the ${nounOf(source)}…`
}

export function sourceFailureWording(source: NoteSource): { headline: string; reason: string } {
  return {
    headline: `Couldn’t read this ${nounOf(source)}`,
    reason: reasonOf(source.failureCode ?? 'unreadable', source),
  }
}

function reasonOf(failure: SourceFailure, source: NoteSource): string {
  switch (failure) {
    case 'login_required':
      return `${platformName(source) ?? 'The site'} asked for a login.`
    case 'private':
      return `This ${nounOf(source)} is private.`
    case 'not_found':
      return `This ${nounOf(source)} was deleted or moved.`
    case 'blocked':
      return 'The site blocked us from reading it.'
    case 'timeout':
      return 'It took too long to load.'
    case 'unsupported':
      return 'We can’t read this kind of link yet.'
    case 'too_large':
      return 'It’s too large for us to read.'
    case 'unreadable':
      return 'It didn’t open for us.'
  }
}

/** "YouTube", but null for "example.org", which is an address and not a name. */
function platformName(source: NoteSource): string | null {
  const host = urlHost(source.url)
  const label = sourceTabLabel(source)
  return host === null || label === host ? null : label
}

/** Says which part of the source couldn't be read. Null if only the end of the transcript or summary is missing. */
export function sourcePartialLine(source: NoteSource): string | null {
  const { readStatus, kind, transcript, summary, media } = source
  if (readStatus !== 'partial') return null
  const plan = mediaPlan(media)
  const videos = plan.filter(isVideo).length
  const hasWords = transcript?.paragraphs.some(({ text }) => text.trim() !== '') ?? false
  const stopsEarly = transcript?.complete === false
  if ((kind === 'video' || videos > 0) && !hasWords && !stopsEarly) {
    return 'The video’s words couldn’t be read.'
  }
  if (stopsEarly || summary?.complete === false) return null
  if (plan.length - videos > 1) return 'Some of the pictures couldn’t be read.'
  return `Part of this ${nounOf(source)} couldn’t be read.`
}
