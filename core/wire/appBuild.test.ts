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
  ['a request without a build if there is no minimum', true, false, {}, null],
  ['any build if there is no minimum', true, false, {}, ios(500)],
  ['a request without a build', false, false, { ios: 10 }, null],
  ['a platform without a minimum', true, false, { ios: 10 }, android],
  ['a build below the minimum', false, false, { ios: 10 }, ios(9)],
  ['the minimum itself', true, true, { ios: 10 }, ios(10)],
  ['an unreadable code level', true, false, { ios: 10 }, ios(10, -1)],
  ['a valid code level', true, true, { ios: 10 }, ios(10, 1)],
])('accepts %s: %s, for shared fendles: %s', (_case, passes, passesForFendles, minimums, build) => {
  expect(buildMeetsMinimum(minimums, build)).toBe(passes)
  expect(buildMeetsFendleMinimum(minimums, build)).toBe(passesForFendles)
})
