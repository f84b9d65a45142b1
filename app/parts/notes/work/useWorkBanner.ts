import { clockNow } from '@fendles/app/base/platform/clock'
import { useEffect, useEffectEvent, useState } from 'react'
import { nextWorkBanner, type WorkBanner } from './nextWorkBanner'
import type { NoteWork } from './noteWork'

/** What is said for a moment once work is over; null where it came to nothing. */
type DoneWording = Record<NoteWork['kind'], string | null>

/** What to tell of the work on a note, long enough to be read. */
export function useWorkBanner(
  work: NoteWork | null,
  done: DoneWording,
): { wording: string; isDone: boolean } | null {
  const [banner, setBanner] = useState<WorkBanner | null>(null)
  const update = useEffectEvent(() => setBanner((now) => nextWorkBanner(now, work, clockNow())))
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each change of the work
  useEffect(() => update(), [work?.wording])
  const nextAt = banner?.nextAt ?? null
  useEffect(() => {
    if (nextAt === null) return
    const timer = setTimeout(() => update(), Math.max(0, nextAt - clockNow()))
    return () => clearTimeout(timer)
  }, [nextAt])
  if (!banner) return null
  const { kind, isDone } = banner
  const wording = isDone ? done[kind] : banner.wording
  return wording === null ? null : { wording, isDone }
}
