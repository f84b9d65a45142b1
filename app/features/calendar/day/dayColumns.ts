import { size, space } from '@fendles/design/tokens'

/** The size of a task's checkbox on the page of a day, relative to other lists. */
export const DAY_BOX_SCALE = 0.8
const BOX = size.check * DAY_BOX_SCALE

/** Where the content of a row begins, and where the text after its checkbox or icon begins. */
export const DAY_ROW_LEFT = 10
export const DAY_TITLE_LEFT = DAY_ROW_LEFT + BOX + space.s2
