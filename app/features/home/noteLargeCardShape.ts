import { radius } from '@fendles/design/tokens'

export const NOTE_LARGE_CARD = { width: 280, minHeight: 180, radius: radius.lg, inset: 16 }
export const RECENT_CARD_GAP = 12
