import { expect, test } from 'vitest'
import { useApp } from './openApp'

const openApp = useApp()

test.each(['light', 'dark'])('every page of the gallery draws in %s mode', async (mode) => {
  const { page, expectNoErrors } = await openApp(`/dev/gallery?mode=${mode}&mood=dusk`)
  const pages = page.getByTestId('gallery-pages').getByRole('button')
  await pages.first().waitFor()
  for (const button of await pages.all()) {
    await button.tap()
    await expect.poll(() => button.getAttribute('aria-pressed')).toBe('true')
  }
  expectNoErrors()
})

test('rows of a list are picked by holding and tapping', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=selection')
  const row = (title: string) => page.getByText(title, { exact: true }).first()
  await row('Plum tart').tap()
  await page.getByText('row: Plum tart').waitFor()
  await row('Plum tart').click({ delay: 800 })
  await page.getByRole('checkbox', { name: 'Letter to Ada' }).first().tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await page.getByText('picked: Plum tart, Letter to Ada').waitFor()
  expectNoErrors()
})

test('switches and check boxes turn by touch and by the space bar', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=controls')
  for (const id of ['gallery-checkbox', 'gallery-switch']) {
    const control = page.getByTestId(id)
    const isOn = () => control.getAttribute('aria-checked')
    const before = await isOn()
    await control.tap()
    await expect.poll(isOn).not.toBe(before)
    await control.press('Space')
    await expect.poll(isOn).toBe(before)
  }
  expectNoErrors()
})
