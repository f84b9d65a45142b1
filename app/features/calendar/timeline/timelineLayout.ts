/** The maximum number of events and tasks shown per day. */
export const MAX_PILLS = 2

const PILL = 26
const GAP = 6
const TOP = 12
/** The height of the line that counts the events and tasks that aren't shown, at normal text size. */
const MORE_LINE_HEIGHT = 20

export const TIMELINE = { pill: PILL, gap: GAP, top: TOP, spine: 64 }

/**
 * All rows have the same height. Otherwise the position of a day couldn't be computed without drawing the days before
 * it.
 */
export function timelineRowHeight(textScale: number): number {
  return TOP + MAX_PILLS * PILL + (MAX_PILLS - 1) * GAP + Math.ceil(MORE_LINE_HEIGHT * textScale)
}
