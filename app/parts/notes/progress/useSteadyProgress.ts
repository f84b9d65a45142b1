import { clockNow } from '@fendles/app/base/platform/clock'
import { useEffect, useState } from 'react'
import { type NoteProgress, noteProgressWording } from './noteProgress'

const MIN_DISPLAY_MS = 700

/** Shows each step long enough to be read, even if the next one follows quickly. */
export function useSteadyProgress(progress: NoteProgress | null): NoteProgress | null {
  const [shown, setShown] = useState({ way: progress, since: clockNow() })
  const isNews = wordingOf(progress) !== wordingOf(shown.way)
  const shownUntil = shown.way === null ? 0 : shown.since + MIN_DISPLAY_MS
  useEffect(() => {
    if (!isNews) return
    const show = () => setShown({ way: progress, since: clockNow() })
    const timer = setTimeout(show, Math.max(0, shownUntil - clockNow()))
    return () => clearTimeout(timer)
  }, [isNews, progress, shownUntil])
  return shown.way
}

const wordingOf = (progress: NoteProgress | null) => progress && noteProgressWording(progress)
