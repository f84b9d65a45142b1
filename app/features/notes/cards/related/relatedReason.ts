import type { RelatedNote } from '@fendles/client/reads/notes/relatedNotes'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { sitePlatform } from '@fendles/core/links/sitePlatform'
import { parseWebAddress } from '@fendles/core/links/webAddress'

export type RelatedReason = {
  lead: string
  /** The name or day in the reason, which is emphasized. */
  about: string | null
}

const LEADS = {
  shared_thing: 'Also mentions',
  same_author: 'Also from',
  same_topic: 'Also about',
}

/** Null if there is nothing helpful to say. */
export function relatedReason(
  { isLinked, reason, sourceUrl, createdAt }: RelatedNote,
  { now, zone }: { now: Date; zone: string },
): RelatedReason | null {
  if (isLinked) return { lead: 'Linked by you', about: null }
  // `linked` never gets here, because `isLinked` is true for such notes.
  if (reason === null || reason.type === 'linked') return null
  if (reason.type === 'duplicate') {
    const about = dayMonthToken(createdAt, now, zone)
    return { lead: `Same ${sourceNoun(sourceUrl ?? null)}, saved`, about }
  }
  return reason.label ? { lead: LEADS[reason.type], about: reason.label } : null
}

const PLATFORM_NOUNS = new Map([
  ...['youtube', 'tiktok', 'vimeo'].map((platform) => [platform, 'video'] as const),
  ...['instagram', 'x', 'threads', 'bluesky', 'reddit', 'facebook', 'linkedin'].map(
    (platform) => [platform, 'post'] as const,
  ),
])

function sourceNoun(address: string | null): string {
  if (!address) return 'note'
  const url = parseWebAddress(address.trim())
  if (!url) return 'link'
  const platform = sitePlatform(null, address)
  if (platform === 'instagram' && /^\/reel/i.test(url.pathname)) return 'reel'
  return PLATFORM_NOUNS.get(platform) ?? 'page'
}
