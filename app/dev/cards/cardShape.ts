/** The shape of note cards that look like a sheet of paper. */
export const CARD_SHAPE = { borderRadius: 4, padding: 14, gap: 4 }
