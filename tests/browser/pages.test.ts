import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage, keepUndoVisible } from './appMessages'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { useSample } from './openSample'
import { button } from './signUp'
import { visit } from './visit'

const openSample = useSample()
const { openHome, saveNote } = useDevices()

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })

test('keeps the selected list of tasks after visiting Settings, and never opens a second home screen', async () => {
  const page = await openSample()
  await tab(page, 'Tasks').tap()
  await tab(page, 'Upcoming').tap()
  const upcoming = page.getByRole('tab', { name: 'Upcoming', selected: true })
  await upcoming.waitFor()
  for (const name of ['Home', 'Tasks']) {
    await tab(page, 'Home').tap()
    await page.getByRole('button', { name: /settings/i }).tap()
    await page.waitForURL('**/settings')
    await tab(page, name).last().tap()
    await page.waitForURL((url) => url.pathname !== '/settings')
  }
  await upcoming.waitFor()
  expect(await page.getByTestId('home').count()).toBe(1)
})

test('closes a new note when the person opens Settings or a link in it, and keeps it as a draft', async () => {
  const trip = await saveNote('vera', 'Trip to Rome')
  const device = await openHome('vera')
  await button(device, 'Add').tap()
  await button(device, 'New note').tap()
  await button(device, 'Open as a full page').tap()
  await device.keyboard.type(`Pack for [the trip](fendles://note/${trip}) soon`)
  await noteTextOf(device).getByText('the trip').click()
  await device.waitForURL(`**/note/${trip}`)
  await expectMessage(device, 'Kept as a draft')
  await device.getByTestId('new-note').waitFor({ state: 'detached' })
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Trip to Rome')
  await button(device, 'Back').tap()
  await button(device, 'Add').tap()
  await button(device, 'New note').tap()
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Pack for the trip soon')

  await button(device, 'Record a voice note').tap()
  await device.getByText('Open Settings').tap()
  await device.waitForURL('**/settings/privacy')
  await device.getByTestId('new-note').waitFor({ state: 'detached' })
})

test('hides an open recipe form while another page is open, and restores it with its text after going back', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await keepUndoVisible(page)
  await visit(page, '/library/recipes')
  await page.getByText('Miso aubergine noodles').tap()
  await page.getByTestId('recipe-add-to-list').tap()
  await page.getByTestId('add-to-list').tap()
  await page.getByText(/on your list/).waitFor()
  await button(page, 'More').tap()
  await page.getByText('Edit', { exact: true }).tap()
  const name = page.getByRole('textbox', { name: 'Name' })
  await name.fill('Noodles for Ana')
  await button(page, 'Open').tap()
  await page.waitForURL('**/shopping')
  await name.waitFor({ state: 'hidden' })
  await page.getByPlaceholder('Add something').tap()

  await page.goBack()
  await name.waitFor()
  expect(await name.inputValue()).toBe('Noodles for Ana')
})
