import { space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'

export const THREAD_NAV_HEIGHT = 44

const TAIL_RADIUS = 4

export const USER_BUBBLE = {
  maxWidth: 290,
  paddingHorizontal: 14,
  paddingVertical: 11,
  borderRadius: 18,
  borderBottomRightRadius: TAIL_RADIUS,
} as const

export const ASSISTANT_PANE = {
  paddingHorizontal: 16,
  paddingVertical: 14,
  borderRadius: 18,
  borderTopLeftRadius: TAIL_RADIUS,
} as const

export const ASSISTANT_PROSE = { fontFamily: families.sans, fontSize: 16, lineHeight: 24 } as const

export const TURN_GAP = space.s8
/** The space between a question and its answer, and between the parts of an answer. */
export const TURN_INNER_GAP = space.s3

export const COMPOSER = { minHeight: 48, radius: 24, paddingY: 11, maxTextHeight: 160 } as const
