import { describe, expect, test } from 'vitest'
import {
  FENDLE_STATION_PIGMENTS,
  fendleColourStops,
  hexToOklch,
  NO_COLOUR_HEX,
  normalizeHex,
  oklchToHex,
  parseHex,
  readStoredFendleColour,
  typedFendleColour,
} from './colour'
import { FENDLE_STATIONS, nearestFendleStation } from './stations'

test.each([
  ['#0033A0', '#0033a0'],
  [' 0033a0 ', '#0033a0'],
  ['#03A', '#0033aa'],
  ['#0033a', null],
  ['rgba(0, 51, 160, 1)', null],
  ['blue', null],
])('normalizeHex(%j) is %j', (text, normal) => {
  expect(normalizeHex(text)).toBe(normal)
})

test('converts hex colours to OKLCH and back', () => {
  for (const hex of ['#000000', '#ffffff', '#0033a0', '#a32a16', '#8a8a8a', '#00ff00']) {
    const colour = hexToOklch(hex)
    expect(colour && oklchToHex(colour)).toBe(hex)
  }
})

test('gives a valid colour for every lightness, chroma and hue', () => {
  for (const l of [0, 0.02, 0.5, 0.98, 1])
    for (const c of [0, 0.16, 0.4])
      for (let h = -360; h <= 720; h += 45) expect(parseHex(oklchToHex({ l, c, h }))).not.toBeNull()
})

test.each(FENDLE_STATIONS)('%s is the named hue nearest to its own colour', (station) => {
  const hue = hexToOklch(FENDLE_STATION_PIGMENTS[station])?.h
  expect(nearestFendleStation(hue ?? Number.NaN)).toBe(station)
})

test.each(FENDLE_STATIONS)('%s is drawn in the colour that is stored for it', (station) => {
  const pigment = FENDLE_STATION_PIGMENTS[station]
  const derived = parseHex(fendleColourStops(pigment)?.pigment ?? '')
  parseHex(pigment)?.forEach((channel, i) => {
    expect(Math.abs(channel - (derived?.[i] ?? Number.NaN))).toBeLessThanOrEqual(2)
  })
})

describe('the colour of a fendle', () => {
  const none = { kind: 'none' }
  const drawnAs = (station: string, custom: string | null = null) => ({
    kind: 'colour',
    paint: { station, custom },
  })
  test.each([
    [null, none],
    ['', none],
    ['sky', none],
    [NO_COLOUR_HEX, none],
    ['#A32A16', drawnAs('vermillion')],
    ['#a32a16', drawnAs('vermillion')],
    ['azure', drawnAs('azure')],
    // Older builds stored this blue for copper.
    ['#1f3a8a', drawnAs('copper')],
    ['#3366FF', drawnAs('amethyst', '#3366ff')],
  ])('is read from %j', (stored, reading) => {
    expect(readStoredFendleColour(stored)).toEqual(reading)
  })

  test('is drawn in the hue that was typed', () => {
    // Older builds stored the blue #245a7c for the red hue "carmine". So if a person types #245a7c,
    // the almost identical #245a7d is stored.
    expect(readStoredFendleColour('#245a7c')).toEqual(drawnAs('carmine'))
    const typed = typedFendleColour('245A7C')
    expect(readStoredFendleColour(typed)).toEqual(drawnAs('azure', '#245a7d'))
  })
})
