import { expect, test } from 'vitest'
import { stationPigment } from './fendleColour'
import { fendleLookup } from './fendleLookup'

const lookup = fendleLookup(
  [
    { id: 'home', name: 'Home', parentId: null },
    { id: 'garden', name: 'Garden', parentId: 'home' },
    { id: 'roses', name: 'Roses', parentId: 'garden' },
    { id: 'orphan', name: 'Orphan', parentId: 'gone' },
    { id: 'egg', name: 'Egg', parentId: 'hen' },
    { id: 'hen', name: 'Hen', parentId: 'egg' },
  ],
  new Map([
    ['home', stationPigment('fern')],
    ['orphan', stationPigment('plum')],
    ['egg', null],
  ]),
  { mode: 'dark' },
)

test.each([
  ['roses', 'Roses', '#83B65E', { fill: '#3A6B01', ink: '#FFFFFF' }],
  ['orphan', 'Orphan', '#CB88D4', { fill: '#84348F', ink: '#FFFFFF' }],
  ['egg', 'Egg', null, null],
  ['unknown', null, null, null],
])(
  'finds the name of the fendle "%s", and its own or inherited colours',
  (id, name, dot, paint) => {
    expect(lookup.nameOf(id)).toBe(name)
    expect(lookup.exists(id)).toBe(name !== null)
    expect(lookup.dotOf(id)).toBe(dot)
    expect(lookup.tilePaint(id)).toEqual(paint)
  },
)
