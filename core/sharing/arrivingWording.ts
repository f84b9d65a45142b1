import { numberWording } from '../wording/count'
import { SEPARATOR } from '../wording/typography'

type Progress = { kind: 'ready' } | { kind: 'arriving'; arrived: number; expected: number }

/** The download progress of a shared fendle's notes. Null when complete. */
export function arrivingWording(progress: Progress): string | null {
  if (progress.kind === 'ready') return null
  const { arrived, expected } = progress
  const howFar = expected > 0 ? `${numberWording(arrived)} of ${numberWording(expected)}` : null
  return ['Getting its notes', howFar].filter(Boolean).join(SEPARATOR)
}
