import { grid } from '../grid'

/** A proposal is a row with three lines: its title, the reason for it, and the available actions. */
export const PROPOSAL_ROW_HEIGHT = 76
const PROPOSAL_LINES = {
  titleTop: 8,
  titleLineHeight: 20,
  evidenceTop: 32,
  evidenceLineHeight: 16,
  verbTop: 52,
  verbLineHeight: 16,
  verbBoxHeight: 20,
  squareCenterY: 18,
}
export const PROPOSAL_SQUARE = { size: 8, radius: 2, rightInset: grid.margin }
export const PROPOSAL_SEPARATOR_INSET = grid.margin
const PROPOSAL_TEXT_X = grid.margin
const PROPOSAL_REFERENCE_WIDTH = grid.screenWidth
const TITLE_RIGHT_EDGE = { withSquare: 352, bare: 370 }

export const VERB_GAP = 24
/** The touch area of an action. It is wider than the label by `labelPadding`. */
const VERB_HIT = { height: 44, labelPadding: 16 }
export const VERB_HIT_SLOP_Y = (VERB_HIT.height - PROPOSAL_LINES.verbLineHeight) / 2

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

/** The first action is the primary one. */
export function verbRegister(index: number): 'primary' | 'secondary' {
  if (!Number.isInteger(index) || index < 0)
    throw new Error(`verbRegister: index must be an integer ≥ 0, got ${index}`)
  return index === 0 ? 'primary' : 'secondary'
}

/** The labels behind a row that is being swiped. */
export function swipeReveal(rightLabel: string, leftLabel: string) {
  return { right: rightLabel.toUpperCase(), left: leftLabel.toUpperCase() }
}

/** The direction of a swipe over the distance `dx`; null if it was too short. */
export function swipeOutcome(dx: number, threshold: number): 'right' | 'left' | null {
  'worklet'
  if (!Number.isFinite(dx)) return null
  if (dx > threshold) return 'right'
  return dx < -threshold ? 'left' : null
}
