import { FENDLE_COLOUR_STOPS, oklchToHex } from '@fendles/core/fendles/colour'
import type { GroundTarget, Mood } from './grounds'

type AuraStops = { base: string; back: string; front: string }

/** Pale colours, so that text stays readable. */
export const moodStops: Record<Mood, AuraStops> = {
  dawn: { base: '#FBF4EF', back: '#F9DFE6', front: '#FFE4CC' },
  meadow: { base: '#F4F8F1', back: '#D9EDF5', front: '#DDF0CE' },
  dusk: { base: '#F8F3F8', back: '#EBE4F8', front: '#FFE1D6' },
  night: { base: '#F0F2F9', back: '#E6E4F8', front: '#DCE7F9' },
}

export function auraCustomStops(hue: number): AuraStops {
  return {
    base: moodStops.dawn.base,
    back: oklchToHex({ ...FENDLE_COLOUR_STOPS.subFendleTint, h: hue }),
    front: oklchToHex({ l: FENDLE_COLOUR_STOPS.tint.l, c: 0.04, h: hue }),
  }
}

/**
 * An ellipse of colour that fades from the centre outwards. `stop` is the fraction of the radius at
 * which it becomes transparent. Positions and radii are fractions of the background's width or
 * height. The centre can be outside the background.
 */
type Glow = { cx: number; cy: number; rx: number; ry: number; stop: number; alpha: number }

const moodGlows: Record<Mood, { front: Glow; back: Glow }> = {
  dawn: {
    front: { cx: 0.5, cy: -0.08, rx: 1.2, ry: 0.55, stop: 0.65, alpha: 1 },
    back: { cx: 0.5, cy: 0.52, rx: 1.1, ry: 0.45, stop: 0.72, alpha: 0.8 },
  },
  meadow: {
    front: { cx: 1.05, cy: 1.05, rx: 0.95, ry: 0.65, stop: 0.62, alpha: 1 },
    back: { cx: -0.05, cy: -0.05, rx: 1.3, ry: 0.85, stop: 0.7, alpha: 0.55 },
  },
  dusk: {
    front: { cx: 0.5, cy: 1.08, rx: 1.25, ry: 0.6, stop: 0.66, alpha: 1 },
    back: { cx: 0.5, cy: 0.3, rx: 1.15, ry: 0.5, stop: 0.74, alpha: 0.75 },
  },
  night: {
    front: { cx: 0.3, cy: 0.05, rx: 0.9, ry: 0.55, stop: 0.58, alpha: 1 },
    back: { cx: 0.8, cy: 1, rx: 1.1, ry: 0.65, stop: 0.8, alpha: 0.5 },
  },
}

const customGlows = {
  front: { cx: 0.5, cy: -0.08, rx: 1.2, ry: 0.55, stop: 0.68, alpha: 1 },
  back: { cx: 0.5, cy: 0.62, rx: 1.1, ry: 0.45, stop: 0.75, alpha: 0.7 },
}

export type Aura = { base: string; back: AuraLayer; front: AuraLayer }
export type AuraLayer = Glow & { color: string }

export function auraOf(target: Exclude<GroundTarget, 'plain'>): Aura {
  const isCustom = typeof target === 'object'
  const stops = isCustom ? auraCustomStops(target.customHue) : moodStops[target]
  const glows = isCustom ? customGlows : moodGlows[target]
  return {
    base: stops.base,
    back: { ...glows.back, color: stops.back },
    front: { ...glows.front, color: stops.front },
  }
}
