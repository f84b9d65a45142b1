import { FENDLE_STATION_PIGMENTS } from '@fendles/core/fendles/colour'
import { FENDLE_STATIONS, type FendleStation } from '@fendles/core/fendles/stations'

/** There is a pigment for each standard colour of fendles. */
export type PigmentName = FendleStation
export const PIGMENTS = FENDLE_STATIONS

/**
 * `fill` is the main colour. Small marks, such as the square before a fendle's name, use `fill` on light backgrounds
 * and `mark` on dark ones. `tint` and `deep` are pale and dark backgrounds.
 */
type Pigment = { fill: string; mark: string; tint: string; deep: string }

const fills = FENDLE_STATION_PIGMENTS

export const pigments: Record<PigmentName, Pigment> = {
  vermillion: { fill: fills.vermillion, mark: '#EA8470', tint: '#FFD2C9', deep: '#442822' },
  ochre: { fill: fills.ochre, mark: '#D7953B', tint: '#F8D8B3', deep: '#3F2C15' },
  fern: { fill: fills.fern, mark: '#83B65E', tint: '#CEE7BF', deep: '#27351D' },
  viridian: { fill: fills.viridian, mark: '#04BEB0', tint: '#B1ECE4', deep: '#0F3834' },
  carmine: { fill: fills.carmine, mark: '#EA808F', tint: '#FED1D5', deep: '#44262A' },
  copper: { fill: fills.copper, mark: '#E48B53', tint: '#FFD4BB', deep: '#422A1A' },
  amethyst: { fill: fills.amethyst, mark: '#A994EE', tint: '#DFD8FF', deep: '#312C45' },
  magenta: { fill: fills.magenta, mark: '#E281AE', tint: '#FFCEE2', deep: '#422733' },
  moss: { fill: fills.moss, mark: '#B4A738', tint: '#E5E0B3', deep: '#353115' },
  plum: { fill: fills.plum, mark: '#CB88D4', tint: '#F2D1F6', deep: '#3B283E' },
  azure: { fill: fills.azure, mark: '#08B8D3', tint: '#B1E9F6', deep: '#0F363E' },
  jade: { fill: fills.jade, mark: '#4DBD88', tint: '#BDEBD0', deep: '#1A3728' },
}

/** The colours of content on a pigment's `fill`, in both modes. */
export const onPigment = {
  title: '#FFFFFF',
  body: 'rgba(255,255,255,0.88)',
  glyph: 'rgba(255,255,255,0.92)',
}
