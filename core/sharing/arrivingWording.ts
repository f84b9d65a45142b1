import { numberWording } from '../wording/count'
import { SEPARATOR } from '../wording/typography'

type Progress = { kind: 'ready' } | { kind: 'arriving'; arrived: number; expected: number }

/** How far the notes of a shared fendle have come. Null once they are here. */
export function arrivingWording(progress: Progress): string | null {
  if (progress.kind === 'ready') return null
  const { arrived, expected } = progress
  const howFar = expected > 0 ? `${numberWording(arrived)} of ${numberWording(expected)}` : null
  return ['Getting its notes', howFar].filter(Boolean).join(SEPARATOR)
}
