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
import type { PagePicture } from '../files/pagePictures'
import type { LinkFailure, PageBlock, ReadPage } from '../links/linkReading'
import type { AccountRows } from '../storage/accountRows'
import { source_words } from '../storage/serverTables'
import { unlinkOwnThing } from '../things/ownThing'

type Context = { rows: AccountRows; now: string }

/** Kept short, because it is synced to every device whenever the note changes. */
const MAX_EXCERPT_LENGTH = 600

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

export function sourceOf(rows: AccountRows, noteId: NoteId) {
  const source = rows.find(note_sources, noteId)
  return source?.deleted_at === null ? source : undefined
}

/** Marks a note's link as being read. Devices show this. */
export function writeReading({ rows, now }: Context, noteId: NoteId, link: string): void {
  const platform = sitePlatform(null, link)
  const before = rows.find(note_sources, noteId)
  // Keeps the text if the link is the same, because the page may be gone by now.
  if (!sameAddress(before?.url, link)) {
    rows.remove(source_words, noteId)
    unlinkOwnThing({ rows, now }, noteId)
  }
  rows.save(note_sources, {
    ...UNREAD,
    id: noteId,
    item_id: noteId,
    // The kind of a social media post is only known after reading it.
    kind: platform === 'web' ? 'website' : null,
    platform,
    url: link,
    read_status: 'reading',
    created_at: before?.created_at ?? now,
    updated_at: now,
  })
  rows.update(notes, noteId, { source_url: link, updated_at: now })
}

/** Removes what was read from a note's link. If the note still has the link, devices show the link itself. */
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

/** Records a failed attempt to reread a page. What was read earlier stays. */
export function writeRereadFailure(
  { rows, now }: Context,
  noteId: NoteId,
  failure: LinkFailure,
): void {
  const source = sourceOf(rows, noteId)
  if (source?.read_status === 'failed') {
    writeFailure({ rows, now }, noteId, failure)
    return
  }
  // Records the time of the last attempt.
  rows.update(note_sources, noteId, { updated_at: now })
  if (!isGone(failure)) return
  const status = `fetch_failed:${failure.reason}`
  rows.update(notes, noteId, { source_status: status, updated_at: now })
}

export function isGone({ reason }: LinkFailure): boolean {
  return reason === 'http_404' || reason === 'http_410'
}

type Found = {
  page: ReadPage
  picture: PagePicture | null
  summary: SourceSummary | null
}

export function writePage({ rows, now }: Context, noteId: NoteId, found: Found): void {
  const { page, picture, summary } = found
  const { kind, title, siteName, author, video, description, isCut } = page
  // Videos and recordings aren't transcribed, so they are only partly read.
  const hasSpeech = kind === 'video' || kind === 'audio'
  rows.update(note_sources, noteId, {
    kind,
    author,
    published_at: page.publishedAt && isoNow(new Date(page.publishedAt)),
    title,
    caption: description,
    media: mediaOf(page, picture),
    duration_sec: video?.durationSec ?? null,
    language: page.language,
    read_status: hasSpeech || isCut ? 'partial' : 'read',
    failure_code: null,
    summary,
    read_at: now,
    updated_at: now,
  })
  // Keeps the earlier text if the page is now empty.
  if (page.blocks.length > 0 || page.recipes.length > 0 || !rows.find(source_words, noteId)) {
    const { blocks, recipes, isRecipe } = page
    rows.save(source_words, { id: noteId, note_id: noteId, blocks, recipes, is_recipe: isRecipe })
  }
  // Part of the note's row, so that lists of notes can show it without reading the source.
  const enrichment = {
    title,
    siteName,
    imageUrl: picture?.url ?? null,
    text: description ?? (shortenText(page.text, MAX_EXCERPT_LENGTH) || null),
    author: author?.name ?? author?.handle ?? null,
    kind,
    videoUrl: video?.url ?? null,
    videoDurationSec: video?.durationSec ?? null,
  }
  rows.update(notes, noteId, { source_status: 'enriched', enrichment, updated_at: now })
}

/** The text of a note's page, with a blank line between paragraphs. Null if there is none. */
export function sourceText(rows: AccountRows, noteId: NoteId): string | null {
  return textOf(blocksOf(rows, noteId)) || null
}

/** The text of a note's page as people read it: without the title, and with marked headings. */
export function articleText(rows: AccountRows, noteId: NoteId): string | null {
  const title = sourceOf(rows, noteId)?.title
  const blocks = blocksOf(rows, noteId)
    .filter(({ type, text }, index) => index > 0 || type !== 'heading' || text !== title)
    .map(({ type, text }) => (type === 'heading' ? `${ARTICLE_HEADING}${text}` : text))
  return blocks.join('\n\n') || null
}

/** Rebuilds a page from what is stored about it, for use when it is no longer available. */
export function pageAsRead(rows: AccountRows, noteId: NoteId): ReadPage | null {
  const source = sourceOf(rows, noteId)
  if (!source?.url) return null
  const blocks = blocksOf(rows, noteId)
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
    isCut: source.read_status === 'partial',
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
  const stored = rows.find(source_words, noteId)
  return { recipes: JSON.parse(stored?.recipes ?? '[]'), isRecipe: stored?.is_recipe === 1 }
}

function blocksOf(rows: AccountRows, noteId: NoteId): PageBlock[] {
  return JSON.parse(rows.find(source_words, noteId)?.blocks ?? '[]')
}

const textOf = (blocks: readonly PageBlock[]) => blocks.map(({ text }) => text).join('\n\n')

function mediaOf(
  { kind, picture, video }: ReadPage,
  storedPicture: PagePicture | null,
): SourceMedia[] {
  const { width, height } = picture?.width && picture.height ? picture : { ...storedPicture }
  const size = { width, height }
  const videoMedia: SourceMedia | null = video && {
    id: 'video',
    type: 'video',
    url: null,
    originalUrl: video.url,
    ...size,
    durationSec: video.durationSec,
    status: 'external',
    playable: 'external',
  }
  // The picture is the main part of a post, so it is listed even if only a link to it is known.
  const isShown = picture && (storedPicture || kind === 'image_post')
  const pictureMedia: SourceMedia | null = isShown
    ? {
        id: 'picture',
        type: video ? 'poster' : 'image',
        url: storedPicture?.url ?? null,
        originalUrl: picture.url,
        ...size,
        status: storedPicture ? 'stored' : 'external',
      }
    : null
  return [videoMedia, pictureMedia].filter((entry) => entry !== null)
}
