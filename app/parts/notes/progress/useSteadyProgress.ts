import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { useEffect, useState } from 'react'
import { type NoteProgress, noteProgressWording } from './noteProgress'

const MIN_DISPLAY_MS = 700

/** Shows each step long enough to be read, even if the next one follows quickly. */
export function useSteadyProgress(progress: NoteProgress | null): NoteProgress | null {
  const [shown, setShown] = useState({ progress, since: clockNow() })
  const hasChanged = wordingOf(progress) !== wordingOf(shown.progress)
  const shownUntil = shown.progress === null ? 0 : shown.since + MIN_DISPLAY_MS
  useEffect(() => {
    if (!hasChanged) return
    const show = () => setShown({ progress, since: clockNow() })
    const timer = setTimeout(show, Math.max(0, shownUntil - clockNow()))
    return () => clearTimeout(timer)
  }, [hasChanged, progress, shownUntil])
  return shown.progress
}

const wordingOf = (progress: NoteProgress | null) => progress && noteProgressWording(progress)
