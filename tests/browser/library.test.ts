import { expect, test } from 'vitest'
import { useApp } from './openApp'

const openApp = useApp()

test('opens a library file in the browser', async () => {
  const { page, expectNoErrors } = await openApp()
  await page.getByText('Your library is ready').waitFor({ timeout: 20_000 })
  await page.screenshot({ path: '/tmp/first.png' })
  expect(await page.title()).toBe('Fendles')
  expectNoErrors()
})
