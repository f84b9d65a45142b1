import { expect, test } from 'vitest'
import { pushTarget } from './pushTarget'

const install = { installId: 'a', token: 'ExponentPushToken[abc]', platform: 'ios', isPad: false }

test.each([
  [{ isPad: true }, 'iPad'],
  [{}, 'iPhone'],
  [{ platform: 'android' }, 'Android phone'],
  [{ platform: 'other' }, 'Phone'],
])('registers %j as %s', (device, label) => {
  expect(pushTarget({ ...install, ...device })?.label).toBe(label)
})

test('refuses a token that can’t be used', () => {
  expect(pushTarget({ ...install, token: 'abc' })).toBeNull()
})
