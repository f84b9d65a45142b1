/** Of the designs that are a sheet of paper. */
export const CARD_SHAPE = { borderRadius: 4, padding: 14, gap: 4 }
