import { expect, test } from 'vitest'
import { thingOp } from '../../server/operations/testAccount'
import { expectMessage } from './appMessages'
import { useDevices } from './openDevice'
import { chooseInRecipeMenu, ingredients, recipePage, saveRecipe } from './recipes'
import { visit } from './visit'

const devices = useDevices()
const { openHome, otherDevice } = devices

test('syncs servings, units and corrections of a recipe, including changes made offline', async () => {
  const recipeId = await saveRecipe(devices, 'ana')
  const [phone, tablet] = await Promise.all([
    openHome('ana', 'allowed'),
    openHome('ana', 'allowed'),
  ])
  await visit(phone, `/thing/${recipeId}`)
  // The browser's region is the US, so the recipe is in US units until the person changes them.
  await ingredients(phone).getByText('12 oz').waitFor()
  await chooseInRecipeMenu(phone, 'units')
  await ingredients(phone).getByText('350 g').waitFor()
  await tablet.goto(`/thing/${recipeId}`)
  await ingredients(tablet).getByText('350 g').waitFor()

  await recipePage(phone).getByTestId('servings-more').tap()
  await recipePage(phone).getByTestId('servings-more').tap()
  await ingredients(phone).getByText('525 g').waitFor()
  await ingredients(tablet).getByText('525 g').waitFor()

  await chooseInRecipeMenu(phone, 'edit')
  await phone.getByTestId('recipe-edit').getByRole('textbox').nth(1).fill('400 g')
  await phone.getByTestId('recipe-edit-save').tap()
  await ingredients(phone).getByText('600 g').waitFor()
  await ingredients(tablet).getByText('600 g').waitFor()

  await phone.context().setOffline(true)
  await recipePage(phone).getByTestId('servings-fewer').tap()
  await ingredients(phone).getByText('500 g').waitFor()
  await phone.context().setOffline(false)
  await ingredients(tablet).getByText('500 g').waitFor()
})

test('a recipe is at the same place after a reload', async () => {
  const recipeId = await saveRecipe(devices, 'dora')
  const device = await openHome('dora', 'allowed')
  await visit(device, `/thing/${recipeId}`)
  await ingredients(device).waitFor()
  const top = async () => (await ingredients(device).boundingBox())?.y
  const unscrolled = await top()
  await device.mouse.move(200, 600)
  await device.mouse.wheel(0, 300)
  // The position is saved half a second after the person has begun to scroll.
  await device.waitForTimeout(1500)
  const place = await top()
  expect(place).not.toBe(unscrolled)
  await device.reload()
  await expect.poll(top).toBe(place)
})

test('closes the form if another device deletes the recipe, without asking about unsaved changes', async () => {
  const recipeId = await saveRecipe(devices, 'ben')
  const device = await openHome('ben', 'allowed')
  await visit(device, `/thing/${recipeId}`)
  await ingredients(device).waitFor()
  await chooseInRecipeMenu(device, 'edit')
  await device.getByTestId('recipe-edit').getByRole('textbox').nth(1).fill('400 g')
  await device.getByRole('button', { name: 'Save', disabled: false }).waitFor()
  const { push } = await otherDevice('ben')
  await push(thingOp(recipeId, {}, { op: 'delete' }))
  await recipePage(device).getByText('“Lemon pasta” was deleted').waitFor()
  await device.getByTestId('recipe-edit').waitFor({ state: 'detached' })
  expect(await device.getByText('Discard your changes?').count()).toBe(0)
})

test('says when a recipe’s source has nothing new, and when there is no connection', async () => {
  const recipeId = await saveRecipe(devices, 'cleo')
  const device = await openHome('cleo', 'allowed')
  await visit(device, `/thing/${recipeId}`)
  await ingredients(device).waitFor()
  await chooseInRecipeMenu(device, 'readAgain')
  await expectMessage(device, 'Nothing new in its source')
  await device.context().setOffline(true)
  await chooseInRecipeMenu(device, 'readAgain')
  await expectMessage(device, 'There is no connection')
})
