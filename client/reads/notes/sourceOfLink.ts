import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { sitePlatform } from '@fendles/core/links/sitePlatform'
import { parseWebAddress, urlHost } from '@fendles/core/links/webAddress'
import { type NoteSource, type SourceMedia, sourceKindSchema } from '@fendles/core/wire/noteSource'

/** A link, with the details of its page that were saved in the note. */
type SavedLink = { url: string; page: Record<string, unknown> | null; savedAt: string }

/**
 * Describes the page behind a link while the server hasn't read it, for example because AI is turned off. Null if the
 * link isn't a web address.
 */
export function sourceOfLink({ url, page, savedAt }: SavedLink): NoteSource | null {
  const address = url.trim()
  if (!parseWebAddress(address)) return null
  const platform = sitePlatform(null, address)
  const durationSec = positiveNumber(page?.videoDurationSec)
  const isVideo =
    nonEmptyText(page?.videoUrl) !== null ||
    durationSec !== null ||
    nonEmptyText(page?.kind) === 'video' ||
    isVideoAddress(platform, address)
  const isPost = platform !== 'web'
  const author = nonEmptyText(page?.author)
  const kind = sourceKindSchema.safeParse(page?.kind).data ?? (isPost ? null : 'website')
  return {
    kind: isVideo ? 'video' : kind,
    platform,
    url: address,
    author: author === null ? null : { name: author, handle: null },
    title: nonEmptyText(page?.title) ?? nonEmptyText(page?.siteName),
    caption: isPost ? nonEmptyText(page?.text) : null,
    media: isVideo ? [videoElsewhere(durationSec)] : [],
    durationSec,
    // Not "reading", because the server may never read the page.
    readStatus: 'read',
    failureCode: null,
    transcript: null,
    imageText: [],
    summary: null,
    updatedAt: savedAt,
  }
}

function nonEmptyText(value: unknown): string | null {
  return typeof value === 'string' ? collapseWhitespace(value) || null : null
}

function positiveNumber(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : null
}

function videoElsewhere(durationSec: number | null): SourceMedia {
  return {
    id: 'video',
    type: 'video',
    url: null,
    durationSec,
    status: 'failed',
    playable: 'external',
  }
}

function isVideoAddress(platform: string, address: string): boolean {
  const path = parseWebAddress(address)?.pathname.toLowerCase() ?? ''
  const host = urlHost(address)
  switch (platform) {
    case 'instagram':
      return /\/(?:reels?|tv)\//.test(path)
    case 'tiktok':
      return !path.includes('/photo/')
    case 'youtube':
      return host === 'youtu.be' || /^\/(?:watch|(?:shorts|live|embed)\/)/.test(path)
    case 'facebook':
      return host === 'fb.watch' || /\/(?:reels?|videos|watch)(?:\/|$)/.test(path)
    case 'vimeo':
      return /^\/\d/.test(path)
    default:
      return false
  }
}
