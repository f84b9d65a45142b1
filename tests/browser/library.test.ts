import { expect, test } from 'vitest'
import { useApp } from './openApp'

const openApp = useApp()

test('opens a library file in the browser', async () => {
  const { page, expectNoErrors } = await openApp('/dev/library')
  await page.getByText('Your library is ready').waitFor({ timeout: 20_000 })
  expect(await page.title()).toBe('Fendles')
  expectNoErrors()
})

test('only one window at a time has the library open', async () => {
  const { page } = await openApp('/dev/library')
  await page.getByText('Your library is ready').waitFor({ timeout: 20_000 })
  const second = await page.context().newPage()
  await second.goto(page.url())
  await second.getByText('Your library is open in another window.').waitFor()
  await page.close()
  await second.reload()
  await second.getByText('Your library is ready').waitFor()
})

test('says so when the browser refuses to keep files', async () => {
  const { page } = await openApp('/dev/library')
  await page.addInitScript(() => {
    navigator.storage.getDirectory = () => Promise.reject(new DOMException('no', 'SecurityError'))
  })
  await page.reload()
  await page.getByText('lets this page keep nothing').waitFor()
})
