import type { NoteWork } from './noteWork'

/** What the banner shows of the work on a note. */
export type WorkBanner = NoteWork & {
  isDone: boolean
  /** Since when it shows these words, in milliseconds. */
  since: number
  /** When it has to be worked out again, though nothing else has changed. */
  nextAt: number | null
}

/** Shorter, nobody could read the words. */
const MIN_DISPLAY_MS = 700
const DONE_MS = 1200

/** The next banner: each wording stays long enough to be read, and new work takes the place of old. */
export function nextWorkBanner(
  banner: WorkBanner | null,
  work: NoteWork | null,
  now: number,
): WorkBanner | null {
  if (!banner || (banner.isDone && work)) return work && begun(work, now)
  const end = banner.since + (banner.isDone ? DONE_MS : MIN_DISPLAY_MS)
  if (work?.wording === banner.wording) return { ...banner, ...work, nextAt: null }
  if (now < end) return { ...banner, nextAt: end }
  if (work) return begun(work, now)
  return banner.isDone ? null : { ...banner, isDone: true, since: now, nextAt: now + DONE_MS }
}

function begun(work: NoteWork, now: number): WorkBanner {
  return { ...work, isDone: false, since: now, nextAt: null }
}
