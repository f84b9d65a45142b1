/*
 * Turns the stored state of a recipe's video into a sentence and the buttons to offer with it.
 * Stored reasons are plain text, so `recipeVideoNoticeOf` checks them against the keys of
 * `NOTICES` before it looks up a notice.
 */
import { platformName } from '../../links/sourceLabels'
import { startWithCapital } from '../../values/startWithCapital'
import type { NamedThingMatch } from '../../wire/namedThings'
import { liveRecordsOf } from './liveRecords'
import type { RecipeRecord, RecipeVideoState } from './recordContents'

type VideoReason = NonNullable<NamedThingMatch['videoReason']>
type VideoButton = 'retry' | 'type_in'
type VideoNotice = { sentence: string; buttons: readonly VideoButton[] }

const NOTICES: Record<VideoReason, (site: string) => VideoNotice> = {
  gone: (site) => ({ sentence: `This video is no longer on ${site}.`, buttons: ['type_in'] }),
  private: () => ({
    sentence: 'This video is private, so it couldn’t be opened.',
    buttons: ['retry', 'type_in'],
  }),
  blocked: (site) => ({
    sentence: `${startWithCapital(site)} limits who can watch this video, so it couldn’t be opened.`,
    buttons: ['type_in'],
  }),
  too_large: () => ({ sentence: 'This video is too long to read.', buttons: ['type_in'] }),
  no_answer: (site) => ({
    sentence: `${startWithCapital(site)} didn’t respond.`,
    buttons: ['retry'],
  }),
  unknown: () => ({ sentence: 'The video couldn’t be opened.', buttons: ['retry', 'type_in'] }),
}

export function recipeVideoNotice(reason: VideoReason, platform: string | null): VideoNotice {
  // The fallback starts in lower case to fit inside a sentence. Notices that begin with the site
  // capitalize it themselves.
  return NOTICES[reason](platformName(platform) ?? 'the site')
}

/** Null if there is no video, if it was opened, or if this app version doesn't know the reason. */
export function recipeVideoNoticeOf(
  video: RecipeVideoState | null,
  platform: string | null,
): VideoNotice | null {
  if (video?.state !== 'not_opened') return null
  // A missing reason gets the general notice, but an unfamiliar one gets none.
  const { reason = 'unknown' } = video
  return isVideoReason(reason) ? recipeVideoNotice(reason, platform) : null
}

export function latestRecipeVideo(records: readonly RecipeRecord[]): RecipeVideoState | null {
  const readings = liveRecordsOf(records, 'source_revision', 'source_job')
  // Skips readings that have no video state. The order from `liveRecordsOf` decides which one
  // counts as the latest.
  return readings.find(({ content }) => content.video)?.content.video ?? null
}

function isVideoReason(reason: string): reason is VideoReason {
  // `in` would also accept inherited names such as "toString".
  return Object.hasOwn(NOTICES, reason)
}
