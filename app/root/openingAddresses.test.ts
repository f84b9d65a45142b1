import { redirectSystemPath } from '@fendles/app/routes/+native-intent'
import { expect, test } from 'vitest'

test("on Android, the end of a single sign-on doesn't lead away from the sign-in that waits for it", () => {
  const path = 'fendles://sso-callback?ticket=abc'
  expect(redirectSystemPath({ path, initial: false })).toBeNull()
  expect(redirectSystemPath({ path, initial: true })).toBe(path)
})
