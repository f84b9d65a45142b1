import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { useEffect, useEffectEvent, useState } from 'react'
import { type BannerState, nextWorkBanner } from './nextWorkBanner'
import type { NoteWork } from './noteWork'

/** Shown briefly when the work is finished. Null if the banner should just disappear. */
type DoneWording = Record<NoteWork['kind'], string | null>

export function useWorkBanner(
  work: NoteWork | null,
  done: DoneWording,
): { wording: string; isDone: boolean } | null {
  const [banner, setBanner] = useState<BannerState | null>(null)
  const update = useEffectEvent(() => setBanner((last) => nextWorkBanner(last, work, clockNow())))
  // biome-ignore lint/correctness/useExhaustiveDependencies: updates the banner when the work changes.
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
