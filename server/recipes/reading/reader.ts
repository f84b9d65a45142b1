/**
 * Raise this whenever recipes or their amounts are read better. At its next start, the server
 * then reads all texts with signs of a recipe again, and mends those in people's own words.
 */
export const READER = 8
