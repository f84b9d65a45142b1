import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome } = useDevices()

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' })

/** A device on the page with the whole tree of fendles. */
async function openManager(person: string): Promise<Page> {
  const page = await openHome(person)
  await visit(page, '/settings/fendles')
  await button(page, 'New fendle').first().waitFor()
  return page
}

/** The fendles that the person made, by name. */
async function fendlesOn(page: Page): Promise<string[]> {
  const rows = await page.getByTestId('manager-row').allInnerTexts()
  const names = rows.map((row) => row.replace(/\s+\d*$/, ''))
  return names.filter((name) => name !== 'Inbox').sort()
}

test('a fendle is made, renamed, deleted and put back, and another device follows', async () => {
  const phone = await openManager('cora')
  const laptop = await openManager('cora')
  await button(phone, 'New fendle').first().tap()
  await phone.getByTestId('fendle-name').fill('Trips')
  await button(phone, 'Create fendle').tap()
  await button(phone, /^Trips/).tap()
  await button(phone, 'New fendle inside').tap()
  await phone.getByTestId('new-fendle').getByTestId('fendle-name').fill('Lisbon')
  await button(phone, 'Create fendle').tap()
  await expect.poll(() => fendlesOn(laptop)).toEqual(['Lisbon', 'Trips'])

  // What was typed is saved however one leaves.
  await button(laptop, /^Trips/).tap()
  await laptop.getByTestId('fendle-name').fill('Journeys')
  await laptop.keyboard.press('Escape')
  const name = phone.getByTestId('edit-fendle').getByTestId('fendle-name')
  await expect.poll(() => name.inputValue()).toBe('Journeys')

  await button(phone, 'Delete fendle').tap()
  const question = phone.getByRole('alertdialog')
  expect(await question.innerText()).toContain('Lisbon moves up a level.')
  await question.getByText('Delete', { exact: true }).tap()
  await expect.poll(() => fendlesOn(laptop)).toEqual(['Lisbon'])

  // Long after the message that offered it.
  await phone.reload()
  await button(phone, /^Recent changes/).tap()
  await button(phone, 'Bring back Journeys').tap()
  // Only what holds other fendles can be collapsed.
  for (const page of [phone, laptop]) await button(page, 'Collapse Journeys').waitFor()
})
