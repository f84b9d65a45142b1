import { palettes } from '../palettes'

export const GLASS_FILL = 'rgba(255, 255, 255, 0.74)'
export const GLASS_EDGE = 'rgba(255, 255, 255, 0.65)'
export const GLASS_RADIUS = 16

export const GLASS_FILL_OPAQUE_DARK = palettes.dark.card
