import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { sitePlatform } from '@fendles/core/links/sitePlatform'
import { sameAddress } from '@fendles/core/links/webAddress'
import { notes } from '@fendles/core/schema/notes'
import { note_sources } from '@fendles/core/schema/noteTables'
import { shortenText } from '@fendles/core/values/shortenText'
import {
  ARTICLE_HEADING,
  type SourceMedia,
  type SourceSummary,
  sourceAuthorSchema,
  sourceKindSchema,
  sourceMediaSchema,
} from '@fendles/core/wire/noteSource'
import type { KeptPicture } from '../files/keptPictures'
import type { LinkFailure, PageBlock, ReadPage } from '../links/linkReading'
import type { AccountRows } from '../storage/accountRows'
import { source_words } from '../storage/serverTables'
import { leaveOwnThing } from '../things/ownThing'

type Context = { rows: AccountRows; now: string }

/** Goes to every device with each change of its note, so it is only a taste. */
const EXCERPT_LENGTH = 600

const UNREAD = {
  open_url: null,
  author: null,
  published_at: null,
  title: null,
  caption: null,
  media: null,
  duration_sec: null,
  language: null,
  failure_code: null,
  transcript: null,
  image_text: null,
  summary: null,
  read_at: null,
  deleted_at: null,
}

/** What is known of the source of a note, if it has one. */
export function sourceOf(rows: AccountRows, noteId: NoteId) {
  const source = rows.find(note_sources, noteId)
  return source?.deleted_at === null ? source : undefined
}

/** Lets devices show that a link is being read. */
export function writeReading({ rows, now }: Context, noteId: NoteId, link: string): void {
  const platform = sitePlatform(null, link)
  const before = rows.find(note_sources, noteId)
  // The words of the same page stay, as it may be gone by now.
  if (!sameAddress(before?.url, link)) {
    rows.remove(source_words, noteId)
    leaveOwnThing({ rows, now }, noteId)
  }
  rows.save(note_sources, {
    ...UNREAD,
    id: noteId,
    item_id: noteId,
    // What a post is shows only once it is read.
    kind: platform === 'web' ? 'website' : null,
    platform,
    url: link,
    read_status: 'reading',
    created_at: before?.created_at ?? now,
    updated_at: now,
  })
  rows.update(notes, noteId, { source_url: link, updated_at: now })
}

/** Of a link that the note still has, devices then show what they know by themselves. */
export function dropSource({ rows, now }: Context, noteId: NoteId): void {
  rows.remove(source_words, noteId)
  rows.update(note_sources, noteId, { deleted_at: now, updated_at: now })
}

export function writeFailure(
  { rows, now }: Context,
  noteId: NoteId,
  { failure, kind, reason }: LinkFailure,
): void {
  rows.update(note_sources, noteId, {
    kind,
    read_status: 'failed',
    failure_code: failure,
    read_at: now,
    updated_at: now,
  })
  const status = `fetch_failed:${reason}`
  rows.update(notes, noteId, { source_status: status, enrichment: null, updated_at: now })
}

/** Of a page that was read before, whatever is known of it stays. */
export function writeLoss({ rows, now }: Context, noteId: NoteId, reading: LinkFailure): void {
  const source = sourceOf(rows, noteId)
  if (source?.read_status === 'failed') {
    writeFailure({ rows, now }, noteId, reading)
    return
  }
  // Says when somebody last looked.
  rows.update(note_sources, noteId, { updated_at: now })
  if (!isGone(reading)) return
  const status = `fetch_failed:${reading.reason}`
  rows.update(notes, noteId, { source_status: status, updated_at: now })
}

export function isGone({ reason }: LinkFailure): boolean {
  return reason === 'http_404' || reason === 'http_410'
}

type Found = {
  page: ReadPage
  /** Its picture, as it is kept here. */
  picture: KeptPicture | null
  summary: SourceSummary | null
}

export function writePage({ rows, now }: Context, noteId: NoteId, found: Found): void {
  const { page, picture, summary } = found
  const { kind, title, siteName, author, video, description } = page
  // Nobody here hears what is said in them.
  const isHeard = kind === 'video' || kind === 'audio'
  rows.update(note_sources, noteId, {
    kind,
    author,
    published_at: page.publishedAt && isoNow(new Date(page.publishedAt)),
    title,
    caption: description,
    media: mediaOf(page, picture),
    duration_sec: video?.durationSec ?? null,
    language: page.language,
    read_status: isHeard ? 'partial' : 'read',
    failure_code: null,
    summary,
    read_at: now,
    updated_at: now,
  })
  // Some pages keep their address and lose their words.
  if (page.blocks.length > 0 || page.recipes.length > 0 || !rows.find(source_words, noteId)) {
    const { blocks, recipes, isRecipe } = page
    const found = { recipes, is_recipe: isRecipe }
    rows.save(source_words, { id: noteId, note_id: noteId, blocks, ...found })
  }
  const enrichment = {
    title,
    siteName,
    imageUrl: picture?.url ?? null,
    text: description ?? (shortenText(page.text, EXCERPT_LENGTH) || null),
    author: author?.name ?? author?.handle ?? null,
    kind,
    videoUrl: video?.url ?? null,
    videoDurationSec: video?.durationSec ?? null,
  }
  rows.update(notes, noteId, { source_status: 'enriched', enrichment, updated_at: now })
}

/** The words of a note's page, with a blank line between paragraphs. Null where none are kept. */
export function sourceWords(rows: AccountRows, noteId: NoteId): string | null {
  return textOf(wordsOf(rows, noteId)) || null
}

/** The same to be read by people, who know the title and see where a new part begins. */
export function articleText(rows: AccountRows, noteId: NoteId): string | null {
  const title = sourceOf(rows, noteId)?.title
  const blocks = wordsOf(rows, noteId)
    .filter(({ type, text }, at) => at > 0 || type !== 'heading' || text !== title)
    .map(({ type, text }) => (type === 'heading' ? `${ARTICLE_HEADING}${text}` : text))
  return blocks.join('\n\n') || null
}

/** A page as it was read, for when it is gone. */
export function pageAsRead(rows: AccountRows, noteId: NoteId): ReadPage | null {
  const source = sourceOf(rows, noteId)
  if (!source?.url) return null
  const blocks = wordsOf(rows, noteId)
  const media = sourceMediaSchema.array().safeParse(JSON.parse(source.media ?? '[]')).data ?? []
  const picture = media.find(({ type }) => type !== 'video')
  const siteName = enrichmentOf(rows.find(notes, noteId)?.enrichment)?.siteName
  return {
    url: source.url,
    kind: sourceKindSchema.safeParse(source.kind).data ?? 'website',
    title: source.title,
    siteName: typeof siteName === 'string' ? siteName : null,
    author: sourceAuthorSchema.nullable().parse(JSON.parse(source.author ?? 'null')),
    publishedAt: source.published_at,
    language: source.language,
    description: source.caption,
    blocks,
    text: textOf(blocks),
    picture: picture?.originalUrl ? { url: picture.originalUrl, width: null, height: null } : null,
    icon: null,
    video: null,
    data: [],
    ...recipesOfPage(rows, noteId),
  }
}

export function recipesOfPage(
  rows: AccountRows,
  noteId: NoteId,
): Pick<ReadPage, 'recipes' | 'isRecipe'> {
  const words = rows.find(source_words, noteId)
  return { recipes: JSON.parse(words?.recipes ?? '[]'), isRecipe: words?.is_recipe === 1 }
}

function wordsOf(rows: AccountRows, noteId: NoteId): PageBlock[] {
  return JSON.parse(rows.find(source_words, noteId)?.blocks ?? '[]')
}

const textOf = (blocks: readonly PageBlock[]) => blocks.map(({ text }) => text).join('\n\n')

function mediaOf({ kind, picture, video }: ReadPage, kept: KeptPicture | null): SourceMedia[] {
  const { width, height } = picture?.width && picture.height ? picture : { ...kept }
  const size = { width, height }
  const film: SourceMedia | null = video && {
    id: 'video',
    type: 'video',
    url: null,
    originalUrl: video.url,
    ...size,
    durationSec: video.durationSec,
    status: 'external',
    playable: 'external',
  }
  // Of a post its picture is the point, and devices then show a link to it.
  const isShown = picture && (kept || kind === 'image_post')
  const still: SourceMedia | null = isShown
    ? {
        id: 'picture',
        type: video ? 'poster' : 'image',
        url: kept?.url ?? null,
        originalUrl: picture.url,
        ...size,
        status: kept ? 'stored' : 'external',
      }
    : null
  return [film, still].filter((entry) => entry !== null)
}
