export const CARD_SHAPE = { borderRadius: 4, padding: 14, gap: 4 }
