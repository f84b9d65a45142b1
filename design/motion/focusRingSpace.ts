import { space } from '../tokens'

/** Adds space on both sides of a row that is as wide as its text, so that the focus ring doesn't touch the text. */
export const focusRingSpace = { marginHorizontal: -space.s2, paddingHorizontal: space.s2 }
