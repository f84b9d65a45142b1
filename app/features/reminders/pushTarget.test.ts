import { expect, test } from 'vitest'
import { pushTarget } from './pushTarget'

const install = { installId: 'a', token: 'ExponentPushToken[abc]', platform: 'ios', isPad: false }

test.each([
  ['iPad', { isPad: true }],
  ['iPhone', {}],
  ['Android phone', { platform: 'android' }],
  ['Phone', { platform: 'other' }],
])('registers a device as “%s”', (label, device) => {
  expect(pushTarget({ ...install, ...device })?.label).toBe(label)
})

test('refuses a token that can’t be used', () => {
  expect(pushTarget({ ...install, token: 'abc' })).toBeNull()
})
