import { size, space } from '@fendles/design/tokens'

/** How much smaller a task's box is here than in lists. */
export const DAY_BOX_SCALE = 0.8
const BOX = size.check * DAY_BOX_SCALE

/** Where a row of a day's card begins, and the words in it after their box or glyph. */
export const DAY_ROW_LEFT = 10
export const DAY_TITLE_LEFT = DAY_ROW_LEFT + BOX + space.s2
