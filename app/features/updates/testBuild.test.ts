import { expect, it } from 'vitest'
import { parsePrChannelNumber } from './testBuild'
import { nowRunningView } from './testBuildRows'

it.each([
  ['pr-57', 57],
  ['pr-', null],
  ['pr-57a', null],
  ['PR-57', null],
  ['main', null],
  [null, null],
])('reads the channel %s as the test build %s', (channel, number) => {
  expect(parsePrChannelNumber(channel)).toBe(number)
})

const now = Date.parse('2026-05-04T12:00:00Z')
const main = { kind: 'main' } as const

it.each([
  [main, '412', null, 'main', 'Build 412 (TestFlight)'],
  [main, '412', now - 180_000, 'main', 'Build 412 (TestFlight) · updated 3 min ago'],
  [main, null, null, 'main', 'Build unknown'],
  [{ kind: 'pr', number: 57, title: 'Start' } as const, '412', null, '#57  Start', 'Just switched'],
  [{ kind: 'pr', number: 57, title: null } as const, null, now + 9, '#57', 'updated just now'],
])('describes the running build as $3, $4', (info, buildNumber, updatedAt, title, detail) => {
  expect(nowRunningView({ info, buildNumber, updatedAt, now })).toEqual({ title, detail })
})
