import { redirectSystemPath } from '@fendles/app/routes/+native-intent'
import { expect, test } from 'vitest'

test('keeps the sign-in page open when Android returns from a single sign-on, unless the app had to start again', () => {
  const path = 'fendles://sso-callback?ticket=abc'
  expect(redirectSystemPath({ path, initial: false })).toBeNull()
  expect(redirectSystemPath({ path, initial: true })).toBe(path)
})
