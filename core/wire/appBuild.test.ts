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
])('parses the code level %j', (header, level) => {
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
  ['all but shared fendles', 'a request without a build if there is no minimum', {}, null],
  ['all but shared fendles', 'any build if there is no minimum', {}, ios(500)],
  ['nothing', 'a request without a build', { ios: 10 }, null],
  ['all but shared fendles', 'a platform without a minimum', { ios: 10 }, android],
  ['nothing', 'a build below the minimum', { ios: 10 }, ios(9)],
  ['everything', 'the minimum itself', { ios: 10 }, ios(10)],
  ['all but shared fendles', 'an unreadable code level', { ios: 10 }, ios(10, -1)],
  ['everything', 'a valid code level', { ios: 10 }, ios(10, 1)],
])('allows %s for %s', (allowed, _case, minimums, build) => {
  expect(buildMeetsMinimum(minimums, build)).toBe(allowed !== 'nothing')
  expect(buildMeetsFendleMinimum(minimums, build)).toBe(allowed === 'everything')
})
