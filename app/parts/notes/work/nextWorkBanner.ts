import type { NoteWork } from './noteWork'

export type BannerState = NoteWork & {
  isDone: boolean
  /** When the current text appeared, in milliseconds. */
  since: number
  /** When to call `nextWorkBanner` again, even if the work hasn't changed. */
  nextAt: number | null
}

const MIN_DISPLAY_MS = 700
const DONE_MS = 1200

/** Work is shown long enough to be read, even if it ends sooner. */
export function nextWorkBanner(
  banner: BannerState | null,
  work: NoteWork | null,
  now: number,
): BannerState | null {
  if (!banner || (banner.isDone && work)) return work && startBanner(work, now)
  const end = banner.since + (banner.isDone ? DONE_MS : MIN_DISPLAY_MS)
  if (work?.wording === banner.wording) return { ...banner, ...work, nextAt: null }
  if (now < end) return { ...banner, nextAt: end }
  if (work) return startBanner(work, now)
  return banner.isDone ? null : { ...banner, isDone: true, since: now, nextAt: now + DONE_MS }
}

function startBanner(work: NoteWork, now: number): BannerState {
  return { ...work, isDone: false, since: now, nextAt: null }
}
