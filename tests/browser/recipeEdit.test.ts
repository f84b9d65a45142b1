import { idFrom } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { boxAtRest } from './boxAtRest'
import { drag } from './drag'
import { useDevices } from './openDevice'
import { chooseInRecipeMenu, ingredients, saveRecipe } from './recipes'
import { visit } from './visit'

const devices = useDevices()

test('keeps what was typed about a recipe when its form closes or the app reloads', async () => {
  const recipeId = await saveRecipe(devices, 'ana')
  const phone = await devices.openHome('ana', 'allowed')
  await visit(phone, `/thing/${recipeId}`)
  await ingredients(phone).waitFor()
  await chooseInRecipeMenu(phone, 'edit')
  const form = phone.getByTestId('recipe-edit')
  const amount = form.getByRole('textbox').nth(1)
  // An amount of zero can't be saved, so the focus returns to it.
  await amount.fill('0 g')
  await form.getByTestId('recipe-edit-add-steps').scrollIntoViewIfNeeded()
  await phone.getByTestId('recipe-edit-save').tap()
  await expect.poll(() => amount.evaluate((field) => field.matches(':focus'))).toBe(true)
  await amount.fill('300 g')

  await form.getByTestId('recipe-edit-add-ingredients').tap()
  // Typed faster than any person could, to check that no letter is lost.
  await phone.keyboard.type('2 handfuls')
  await phone.keyboard.press('Enter')
  await phone.keyboard.type('chopped parsley')
  await form.getByRole('button', { name: 'Remove salt' }).tap()

  const handle = form.getByRole('slider', { name: 'Move chopped parsley' })
  await handle.scrollIntoViewIfNeeded()
  const { x, y, height } = await boxAtRest(handle)
  await drag(phone, { x: x + 10, from: y + height / 2, to: y - 150 })

  await phone.keyboard.press('Escape')
  await phone.getByText('Discard your changes?').waitFor()
  await phone.getByText('Keep editing').tap()
  // The draft must survive if the app ends.
  await phone.reload()
  await ingredients(phone).waitFor()
  await chooseInRecipeMenu(phone, 'edit')
  await phone.getByTestId('recipe-edit-save').tap()
  await form.waitFor({ state: 'detached' })
  const read = () => ingredients(phone).innerText()
  await expect.poll(read).toMatch(/2 handfuls\s+chopped parsley.*lemons/is)
  expect(await read()).not.toMatch(/salt/i)

  await chooseInRecipeMenu(phone, 'timesMade')
  await phone.getByTestId('times-made').getByText('Add a time').tap()
  await phone.getByTestId('time-made-note').fill('Less salt')
  await phone.keyboard.press('Escape')
  await phone.getByText('Keep editing').tap()
  await phone.getByTestId('time-made-form').getByText('Save', { exact: true }).tap()
  await phone.getByTestId('time-made').getByText('Less salt').waitFor()
  // A time later today would hide that the recipe is put on the shopping list before then.
  const { rows } = await devices.otherDevice('ana')
  const lastMade = () => Date.parse(rows.find(things, idFrom(recipeId))?.state_at ?? '')
  await expect.poll(lastMade).toBeLessThan(Date.now())
})
