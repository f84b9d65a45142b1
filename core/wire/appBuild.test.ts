import { expect, test } from 'vitest'
import {
  appBuildText,
  buildMeetsFendleMinimum,
  buildMeetsMinimum,
  parseAppBuild,
  parseAppCode,
  parseMinimumBuilds,
} from './appBuild'

test('parses a build with leading zeros and white space around it', () => {
  expect(parseAppBuild(' android/0007 ')).toEqual({ platform: 'android', build: 7 })
})

test.each(['IOS/412', 'ios/4.1', 'ios/ 412', 'watch/1', 'ios/1234567890123456', 412])(
  'doesn’t accept %j as a build',
  (text) => {
    expect(parseAppBuild(text)).toBeNull()
  },
)

test.each([
  [undefined, undefined],
  [null, undefined],
  ['', -1],
  [' 12 ', 12],
  ['0', 0],
  ['1234567890', -1],
  [1, -1],
])('parses the header %j as code level %j (-1 if it can’t be read)', (header, level) => {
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
  ['can be empty', {}, {}],
  ['can’t include an unknown platform', { ios: 3, watch: 1 }, null],
  ['can’t be text', { ios: '3' }, null],
  ['can’t be negative', { ios: -1 }, null],
])('minimum builds %s', (_case, value, minimums) => {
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
