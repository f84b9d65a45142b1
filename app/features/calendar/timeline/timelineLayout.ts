/** The most things of a day that the timeline shows. */
export const PILLS = 2

const PILL = 26
const GAP = 6
const TOP = 12
/** The line that says how many more there are, at normal text size. */
const MORE = 20

export const TIMELINE = { pill: PILL, gap: GAP, top: TOP, spine: 64 }

/** All rows are equally high, or nobody could jump to a day. */
export function timelineRowHeight(textScale: number): number {
  return TOP + PILLS * PILL + (PILLS - 1) * GAP + Math.ceil(MORE * textScale)
}
