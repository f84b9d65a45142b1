import { grid } from '../grid'

const PROPOSAL_TEXT_X = grid.margin
const PROPOSAL_REFERENCE_WIDTH = grid.screenWidth
const TITLE_RIGHT_EDGE = { withSquare: 352, bare: 370 }

export const MIN_PROPOSAL_SWIPE = 110
/** A swipe starts after this much horizontal movement, and is cancelled after this much vertical movement. */
export const PROPOSAL_SWIPE_ACTIVE_OFFSET_X: [number, number] = [-16, 16]
export const PROPOSAL_SWIPE_FAIL_OFFSET_Y: [number, number] = [-14, 14]

function titleRightEdge(hasSquare: boolean, rowWidth = PROPOSAL_REFERENCE_WIDTH): number {
  const edge = hasSquare ? TITLE_RIGHT_EDGE.withSquare : TITLE_RIGHT_EDGE.bare
  return edge + rowWidth - PROPOSAL_REFERENCE_WIDTH
}

export function titleMaxWidth(hasSquare: boolean, rowWidth = PROPOSAL_REFERENCE_WIDTH): number {
  return Math.max(titleRightEdge(hasSquare, rowWidth) - PROPOSAL_TEXT_X, 0)
}

export function evidenceMaxWidth(rowWidth = PROPOSAL_REFERENCE_WIDTH): number {
  return Math.max(rowWidth - 2 * PROPOSAL_TEXT_X, 0)
}

export function verbProminence(index: number): 'primary' | 'secondary' {
  if (!Number.isInteger(index) || index < 0)
    throw new Error(`verbProminence: index must be an integer ≥ 0, got ${index}`)
  return index === 0 ? 'primary' : 'secondary'
}

/** The direction of a swipe over the distance `dx`; null if it was too short. */
export function swipeOutcome(dx: number, threshold: number): 'right' | 'left' | null {
  'worklet'
  if (!Number.isFinite(dx)) return null
  if (dx > threshold) return 'right'
  return dx < -threshold ? 'left' : null
}
