import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './openApp'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome } = useDevices()

test('the database self-check passes twice in a row', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=self-check')
  for (const _run of [1, 2]) {
    await page.getByRole('button', { name: 'Run' }).tap()
    await page.getByText('Running the steps now.').waitFor()
    const report = page.locator('#root').getByText(/passed|failed/)
    await report.waitFor()
    expect(await report.textContent()).toMatch(
      /^All 4 steps passed in this browser\.\nOpened a test database\. SQLite [\d.]+\.\nLoaded the sync add-on\. Version \S+\.$/,
    )
  }
  const files = await page.evaluate(async () => {
    const folder = await navigator.storage.getDirectory()
    return Array.fromAsync(folder.keys())
  })
  expect(files.filter((name) => name.startsWith('native-check'))).toEqual([])
  expectNoErrors()
})

const log = (device: Page) => device.getByTestId('phone-log')

async function run(device: Page, scenario: string): Promise<string> {
  const reports = async () => (await log(device).allTextContents()).join().split(`> ${scenario}`)
  const before = (await reports()).length
  await device.getByRole('button', { name: scenario, exact: true }).tap()
  await expect.poll(async () => (await reports()).length).toBeGreaterThan(before)
  await device.getByText('Running…').waitFor({ state: 'detached' })
  return (await reports()).at(-1) ?? ''
}

test('the developer tools add a phone calendar, sync it with Fendles in both directions, and remove it', async () => {
  const device = await openHome('developer')
  await visit(device, '/settings')
  await device.getByRole('button', { name: /^Gallery/ }).tap()
  await device.getByRole('button', { name: 'Tools' }).tap()
  await device.getByRole('button', { name: /^Phone/ }).tap()

  expect(await run(device, 'Ask for calendar access')).toContain('allowed')
  expect(await run(device, 'Add the seed calendars and events')).toContain('Done.')
  // Retry both steps, because they fail until the library has been downloaded and the server has accepted the
  // connected calendar.
  await expect.poll(() => run(device, 'Connect Apple Calendar')).toContain('allowed')
  await expect.poll(() => run(device, 'Read now (Try again)')).toContain('Read.')
  expect(await run(device, 'Rename the standup: all of them')).toContain('Changed "Seed standup"')
  expect(await run(device, 'Read now (Try again)')).toContain('Read.')
  const standups = device.getByTestId('phone-event').filter({ hasText: 'Seed standup' })
  const renamed = Array(20).fill(expect.stringContaining('(renamed here)'))
  await expect.poll(() => standups.allTextContents()).toEqual(renamed)

  expect(await run(device, 'New Fendles event, also to Seed · Home')).toContain('Made 1 here.')
  await device.getByTestId('phone-event').filter({ hasText: 'Made in Fendles' }).waitFor()
  expect(await run(device, 'Remove the seed')).toContain('Done.')
  await expect.poll(() => device.getByTestId('phone-event').count()).toBe(0)
})
