import { expect, test } from 'vitest'
import {
  appBuildText,
  buildMeetsFendleMinimum,
  buildMeetsMinimum,
  parseAppBuild,
  parseAppCode,
  parseMinimumBuilds,
} from './appBuild'

test.each([
  [' android/0007 ', { platform: 'android', build: 7 }],
  ['IOS/412', null],
  ['ios/4.1', null],
  ['ios/ 412', null],
  ['watch/1', null],
  ['ios/1234567890123456', null],
  [412, null],
])('parses the build %j', (text, build) => {
  expect(parseAppBuild(text)).toEqual(build)
})

test.each([
  [undefined, undefined],
  [null, undefined],
  ['', -1],
  [' 12 ', 12],
  ['0', 0],
  ['1234567890', -1],
  [1, -1],
])('parses the code header %j', (header, level) => {
  expect(parseAppCode(header)).toBe(level)
})

test.each([
  ['ios', 412, 'ios/412'],
  ['android', ' 0042', 'android/42'],
  ['ios', '1.2', null],
  ['ios', undefined, null],
])('formats %s build %j as %j', (platform, build, text) => {
  expect(appBuildText(platform, build)).toBe(text)
})

test.each([
  [{}, {}],
  [{ ios: 3, watch: 1 }, null],
  [{ ios: '3' }, null],
  [{ ios: -1 }, null],
])('parses the minimum builds %j', (value, minimums) => {
  expect(parseMinimumBuilds(value)).toEqual(minimums)
})

const ios = (build: number, code?: number) => ({ platform: 'ios' as const, build, code })
const android = { platform: 'android' as const, build: 1 }

test.each([
  ['no minimum, no build', {}, null, true, false],
  ['no minimum', {}, ios(500), true, false],
  ['no build', { ios: 10 }, null, false, false],
  ['another platform', { ios: 10 }, android, true, false],
  ['an older build', { ios: 10 }, ios(9), false, false],
  ['the minimum itself', { ios: 10 }, ios(10), true, true],
  ['an unreadable code level', { ios: 10 }, ios(10, -1), true, false],
  ['a valid code level', { ios: 10 }, ios(10, 1), true, true],
])('checks whether a build is accepted: %s', (_case, minimums, build, passes, passesForFendles) => {
  expect(buildMeetsMinimum(minimums, build)).toBe(passes)
  expect(buildMeetsFendleMinimum(minimums, build)).toBe(passesForFendles)
})
