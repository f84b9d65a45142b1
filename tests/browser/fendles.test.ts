import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { fendleOp } from '../../server/operations/testAccount'
import { keepUndoVisible } from './appMessages'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' })

async function openManager(person: string): Promise<Page> {
  const page = await openHome(person)
  await visit(page, '/settings/fendles')
  await button(page, 'New fendle').first().waitFor()
  return page
}

async function fendlesOn(page: Page): Promise<string[]> {
  const rows = await page.getByTestId('manager-row').allInnerTexts()
  const names = rows.map((row) => row.replace(/\s+\d*$/, ''))
  return names.filter((name) => name !== 'Inbox').sort()
}

test('creates, renames, deletes, restores and moves a fendle, and updates another device', async () => {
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

  // Pressing Escape saves the name too.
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

  // A deleted fendle can be restored after the message with "Undo" has disappeared.
  await phone.reload()
  await button(phone, /^Recent changes/).tap()
  await button(phone, 'Bring back Journeys').tap()
  // Only fendles with children can be collapsed, so Lisbon is inside Journeys again.
  for (const page of [phone, laptop]) await button(page, 'Collapse Journeys').waitFor()

  await button(phone, 'Done').tap()
  await button(phone, /^Journeys/).tap()
  await keepUndoVisible(phone)
  const moveUp = async () => {
    await button(phone, 'Move up').tap()
    await phone.getByText('1 of 2').waitFor()
  }
  await moveUp()
  await button(phone, 'Undo').tap()
  await phone.getByText('2 of 2').waitFor()
  await moveUp()
})

test('says that the open fendle was deleted on another device', async () => {
  const laptop = await otherDevice('ida')
  const id = await laptop.fendle('Trips')
  const phone = await openHome('ida')
  await visit(phone, `/fendle/${id}`)
  await phone.getByTestId('fendle-page').waitFor()
  await laptop.push(fendleOp(id, {}, { op: 'delete' }))
  await phone.getByText('“Trips” was deleted').waitFor()
})
