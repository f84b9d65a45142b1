import { FENDLE_STATIONS } from '@fendles/core/fendles/stations'
import { describe, expect, test } from 'vitest'
import { deltaE2000Hex } from './colourDistance'
import { pigmentOfStoredColour, stationPigment, stationSwatches } from './fendleColour'
import { checkFendleColour } from './fendleColourCheck'
import { hexForHue } from './hueStrip'

test.each([
  ['#000000', '#FFFFFF', 100],
  ['#a32a16', '#A32A16', 0],
  ['#7F5100', '#904401', 9.544],
  ['#0033A0', '#6443AB', 11.949],
])('%s and %s lie %d apart', (first, second, distance) => {
  expect(deltaE2000Hex(first, second)).toBeCloseTo(distance, 2)
  expect(deltaE2000Hex(second, first)).toBeCloseTo(distance, 2)
})

test('measuring a distance requires two valid colours', () => {
  expect(() => deltaE2000Hex('blue', '#000000')).toThrow('not a #RRGGBB hex: blue')
})

test('converts a stored colour to the colours it is drawn with', () => {
  for (const station of FENDLE_STATIONS) {
    const pigment = stationPigment(station)
    expect(pigmentOfStoredColour(pigment.fill.toLowerCase())).toEqual(pigment)
  }
  expect(pigmentOfStoredColour('#3366ff')?.fill).toBe('#2f54b5')
  expect(pigmentOfStoredColour('#777777')).toBeNull()
  expect(pigmentOfStoredColour(null)).toBeNull()
})

test('marks a swatch as taken, however the colour is written', () => {
  const taken = stationSwatches(['#A32a16', 'not a colour', '#3366ff']).filter((s) => s.taken)
  expect(taken).toEqual([
    { station: 'vermillion', label: 'Vermillion', hex: '#A32A16', taken: true },
  ])
})

describe('a proposed colour', () => {
  const copper = { name: 'Recipes', hex: '#904401' }
  const accentTwin = { name: 'Sea', hex: hexForHue(274) }
  const copperReason =
    'Close to Recipes. Two fendles this similar are hard to tell apart at a glance.'

  test.each([
    // In old data, this value stands for copper. A person who types it wants this blue.
    ['#1F3A8A', 'too close to the blue of buttons', []],
    ['#c9d3ff', 'would be drawn in a darker blue, too close to that of buttons', [accentTwin]],
  ])('%s is blocked: %s', (candidate, _case, neighbours) => {
    const reason = expect.stringMatching(/^Too close/)
    expect(checkFendleColour(candidate, neighbours)).toEqual({ kind: 'blocked', reason })
  })

  test('causes a warning if it is close to the colour of another fendle', () => {
    const neighbours = [{ name: 'Grey', hex: '#808080' }, copper]
    const warning = { kind: 'warning', reason: copperReason }
    expect(checkFendleColour('#904401', neighbours)).toEqual(warning)
  })

  test.each([
    ['#904401', 'the other fendle has no colour', { name: 'Empty', hex: null }],
    ['#7F5100', 'ochre is different enough from copper', copper],
    ['#0a0a0a', 'black counts as no colour', { name: 'Black', hex: '#0a0a0a' }],
    ['sky', 'not a colour, so there is nothing to check', copper],
  ])('%s is fine: %s', (candidate, _reason, neighbour) => {
    expect(checkFendleColour(candidate, [neighbour])).toEqual({ kind: 'ok' })
  })
})
