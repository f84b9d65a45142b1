import { shopping_recipes } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { recipePage } from './recipes'
import { visit } from './visit'

const { openHome, otherDevice, saveNote } = useDevices()

const SOUP = `# Onion soup
Serves 4
## Ingredients
- 2 onions
- 1 baguette
## Steps
1. Cook the onions for an hour.`

const TART = `# Leek tart
Serves 4
## Ingredients
- 1 large onion, sliced
- 3 leeks
## Steps
1. Bake it.`

test('syncs a shopping list of recipes and typed lines between two devices, even after offline changes', async () => {
  const { rows, allowAi } = await otherDevice('ana')
  await allowAi()
  await saveNote('ana', SOUP)
  await saveNote('ana', TART)
  const recipes = () => rows.where(things, Sql`kind = 'recipe'`)
  await expect.poll(() => recipes().length).toBe(2)
  const [phone, tablet] = await Promise.all([
    openHome('ana', 'allowed'),
    openHome('ana', 'allowed'),
  ])
  for (const { id, name } of recipes()) {
    await visit(phone, `/thing/${id}`)
    // Until then, the button can belong to the other recipe.
    await recipePage(phone).getByText(name, { exact: true }).first().waitFor()
    await phone.getByTestId('recipe-add-to-list').tap()
    await phone.getByTestId('add-to-list').tap()
    await phone.getByText('2 on your list').waitFor()
  }
  await phone.getByText('Open', { exact: true }).tap()
  await line(phone, 'Onions, 3').waitFor()
  await visit(tablet, '/shopping')
  await line(tablet, 'Onions, 3').waitFor()

  await phone.context().setOffline(true)
  // Several entries in a row without tapping the field again.
  await phone.getByTestId('shopping-add').fill('milk')
  await phone.keyboard.press('Enter')
  await phone.keyboard.type('tea')
  await phone.keyboard.press('Enter')
  await phone.getByRole('checkbox', { name: 'Milk' }).waitFor()
  await phone.getByRole('checkbox', { name: 'Leeks' }).tap()
  await phone.getByText('Clear 1 ticked').waitFor()
  await phone.getByText('Dairy and eggs').waitFor()
  await phone.context().setOffline(false)
  await line(tablet, 'Tea').waitFor()
  await tablet.getByRole('checkbox', { name: 'Leeks', checked: true }).waitFor()

  await tablet.getByText('Leek tart · 4').tap()
  for (let tap = 0; tap < 4; tap++) await tablet.getByTestId('servings-more').tap()
  await tablet.getByText('Leek tart · 8').waitFor()
  await tablet.getByText('Remove from list').tap()
  await line(phone, 'Onions, 2').waitFor()
  await expect.poll(() => line(phone, 'Leeks, 3').count()).toBe(0)
  await line(phone, 'Milk').waitFor()

  // The phone's recipe page shows a change that the tablet made while the page was closed.
  await visit(phone, '/')
  await tablet.getByText('Onion soup · 4').tap()
  await tablet.getByTestId('servings-more').tap()
  await expect.poll(() => rows.where(shopping_recipes, Sql`servings = 5`)).toHaveLength(1)
  await saveNote('ana', 'Take a bag along')
  await phone.getByTestId('recent-notes').getByText('Take a bag along').waitFor()
  await visit(phone, `/thing/${recipes().find(({ name }) => name === 'Onion soup')?.id}`)
  await phone.getByTestId('recipe-add-to-list').tap()
  await phone.getByText('Update to 5 servings').waitFor()

  // Nobody should shop for 5 and cook for 4, wherever they open the recipe.
  await servingsOf(phone, 5).waitFor()
  await phone.getByTestId('add-to-list-sheet').getByTestId('servings-more').tap()
  await phone.getByText('Update to 6 servings').tap()
  await servingsOf(phone, 6).waitFor()
  await tablet.getByText('Open the recipe').tap()
  await servingsOf(tablet, 6).waitFor()
})

test('opens the empty shopping list, and accepts absurd amounts', async () => {
  const device = await openHome('ben')
  await visit(device, '/shopping')
  await device.getByText('Nothing to buy.').waitFor()
  for (const words of [
    '99999999999999999999 eggs',
    '1e999 kg flour',
    '1/0 onions',
    `${'9'.repeat(190)} l`,
  ]) {
    await device.getByTestId('shopping-add').fill(words)
    await device.getByTestId('shopping-add-button').tap()
  }
  await device.getByText('4 left').waitFor()
  await device.getByRole('checkbox').nth(3).tap()
  await device.getByText('3 left').waitFor()
  expect(await device.getByText(/NaN|Infinity|∞/).count()).toBe(0)
})

test('each line of a pasted list becomes a line to buy', async () => {
  const device = await openHome('dora')
  await visit(device, '/shopping')
  await device.getByTestId('shopping-add').focus()
  await device.keyboard.insertText('milk\n- 2 eggs\n\n  - [ ] bread')
  for (const name of ['Milk', 'Eggs', 'Bread']) {
    await device.getByRole('checkbox', { name, exact: true }).waitFor()
  }
  expect(await device.getByTestId('shopping-add').inputValue()).toBe('')
})

test('Escape first goes back within a sheet, then closes it', async () => {
  const device = await openHome('cleo')
  await visit(device, '/shopping')
  await device.getByTestId('shopping-add').fill('tea')
  await device.keyboard.press('Enter')
  await line(device, 'Tea').tap()
  await device.getByText('Rename', { exact: true }).tap()
  await device.getByTestId('shopping-text-field').waitFor()
  await device.keyboard.press('Escape')
  const details = device.getByTestId('shopping-details')
  await details.waitFor()
  await device.keyboard.press('Escape')
  await details.waitFor({ state: 'detached' })
})

const line = (device: Page, label: string) =>
  device.getByRole('button', { name: label, exact: true })

const servingsOf = (device: Page, servings: number) =>
  recipePage(device).getByTestId('servings').getByText(`${servings}`, { exact: true })
