import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice, saveNote } = useDevices()

/** The text of the first row in the order of the HTML, which screen readers follow. */
const firstOf = (rows: Locator) => rows.first().textContent()

test('opens all notes from the home screen, sorts them, and shows new ones from other devices', async () => {
  for (const words of ['Buy seeds', 'Answer Tom', 'Call the plumber']) await saveNote('lena', words)
  const phone = await openHome('lena')
  await phone.getByTestId('see-all-notes').tap()
  const list = phone.getByTestId('all-notes')
  await list.getByText('3 notes', { exact: true }).waitFor()
  const rows = list.locator('[data-testid^="note-row-"]')
  await expect.poll(() => firstOf(rows)).toContain('Call the plumber')

  await phone.getByTestId('list-sort').tap()
  await phone.getByRole('radio', { name: 'Name' }).tap()
  await phone.getByTestId('sort-sheet').getByLabel('Close').tap()
  await list.getByLabel('Sort: Name, changed from default').waitFor()
  await expect.poll(() => firstOf(rows)).toContain('Answer Tom')

  await saveNote('lena', 'A note from elsewhere')
  await list.getByText('4 notes', { exact: true }).waitFor()
  await expect.poll(() => firstOf(rows)).toContain('elsewhere')

  await rows.filter({ hasText: 'elsewhere' }).tap()
  await phone.waitForURL('**/note/*')
  await phone.goBack()
  await rows.first().waitFor()
})

test('selects all notes of a fendle, including those that would only be read while scrolling', async () => {
  const { fendle, note } = await otherDevice('mia')
  const stamps = await fendle('Stamps')
  await Promise.all(Array.from({ length: 60 }, (_, number) => note(`Stamp ${number}`, stamps)))
  const phone = await openHome('mia')
  await visit(phone, `/fendle/${stamps}`)
  await phone
    .getByRole('link', { name: /^Stamp \d/ })
    .first()
    .waitFor()
  await phone.getByTestId('fendle-menu').tap()
  // Taps the button as soon as it appears, when the end of the list is still being read.
  await phone.evaluate(() => {
    const tapOnce = new MutationObserver(() => {
      const button = document.querySelector<HTMLElement>('[data-testid=selection-select-all]')
      if (!button) return
      tapOnce.disconnect()
      button.click()
    })
    tapOnce.observe(document, { subtree: true, childList: true })
  })
  await phone.getByText('Select items').tap()
  await phone.getByText('60 SELECTED').waitFor({ timeout: 15_000 })
})
