import { space } from '../tokens'

/** For a row as wide as its words: the keyboard's ring lies inside, and mustn't touch them. */
export const roomForRing = { marginHorizontal: -space.s2, paddingHorizontal: space.s2 }
