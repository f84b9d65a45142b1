import { describe, expect, test } from 'vitest'
import {
  filterChipWidth,
  glyphDoorChipWidth,
  kindChipWidth,
  scopeChipActiveWidth,
  scopeChipInactiveWidth,
  sortControlWidth,
  stateChipWidth,
} from './chipGeometry'
import { collapseLane, rollUpCounter } from './collapseLane'
import { laneGeometry, minLaneWidth } from './controlBandSizes'

test.each([
  ['a filter chip', filterChipWidth(0), 39],
  ['the sort control', sortControlWidth(0), 17],
  ['an inactive kind chip, which never has a cross', kindChipWidth(40, false, true), 74],
  ['an active kind chip', kindChipWidth(40, true), 62],
  ['an active kind chip with a cross', kindChipWidth(40, true, true), 79],
  ['a state chip', stateChipWidth(40), 62],
  ['a state chip with glyph and cross', stateChipWidth(40, true, true), 96],
  ['an inactive scope chip', scopeChipInactiveWidth(40), 78],
  ['an active scope chip', scopeChipActiveWidth(40), 62],
  ['an active scope chip with counter and cross', scopeChipActiveWidth(40, 12, true), 96],
  ['a door chip without a label', glyphDoorChipWidth(), 50],
])('calculates the width of %s', (_chip, width, expected) => {
  expect(width).toBe(expected)
})

describe('lane', () => {
  test.each([
    [
      'shows all labels if there is room',
      laneGeometry(40, 30),
      {
        sortLeft: 321,
        filterRight: 312,
        filterLeft: 243,
        laneRightBoundary: 230,
        fadeStart: 214,
        sortLabelTruncated: false,
      },
    ],
    [
      'shortens a long sort label',
      laneGeometry(150, 30),
      {
        sortLeft: 259.5,
        filterRight: 250.5,
        filterLeft: 181.5,
        laneRightBoundary: minLaneWidth(),
        fadeStart: 152.5,
        sortLabelTruncated: true,
      },
    ],
    [
      'keeps the sort arrows beside a very wide filter chip',
      laneGeometry(40, 200),
      { sortLeft: 361, sortLabelTruncated: true },
    ],
    [
      'leaves room for chips on a narrow screen',
      laneGeometry(150, 30, 360),
      { laneRightBoundary: minLaneWidth(360) },
    ],
  ])('%s', (_case, lane, expected) => {
    expect(lane).toMatchObject(expected)
  })

  test('refuses an unmeasured label width, checking the filter first', () => {
    expect(() => laneGeometry(-1, Number.NaN)).toThrow('not a measured width: NaN')
    expect(() => laneGeometry(-1, 0)).toThrow('not a measured width: -1')
  })
})

test.each([
  [4, 4, 0, null],
  [5, 3, 2, '+2'],
  [12, 3, 9, '+9'],
])('a lane of %i chips shows %i', (count, visibleCount, collapsedCount, overflowLabel) => {
  expect(collapseLane(count)).toEqual({ visibleCount, collapsedCount, overflowLabel })
})

test('counts must be whole and not negative', () => {
  expect(() => collapseLane(2.5)).toThrow('not a chip count: 2.5')
  expect(() => rollUpCounter(-1)).toThrow('not a sub-fendle count: -1')
  expect([rollUpCounter(0), rollUpCounter(3)]).toEqual([null, '+3'])
})
