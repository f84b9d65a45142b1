import { space } from '@fendles/design/tokens'

/** The space between a question and its answer, and between the parts of an answer. */
export const TURN_INNER_GAP = space.s3

export const COMPOSER = { minHeight: 48, radius: 24, paddingY: 11, maxTextHeight: 160 } as const
