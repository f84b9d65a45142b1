import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { useDevices } from './openDevice'
import { chooseInRecipeMenu, ingredients, recipePage, saveRecipe } from './recipes'
import { visit } from './visit'

const devices = useDevices()
const { openHome } = devices

const CAKE = `# Sugar cake
Serves 4
## Ingredients
- 200 g sugar
- 4 eggs
## Steps
1. Beat the eggs with the sugar.
2. Bake it for 30 minutes.`

test('answers with the amounts shown on the recipe’s page, and keeps a question that couldn’t be sent', async () => {
  const recipeId = await saveRecipe(devices, 'ana', CAKE)
  const device = await openHome('ana', 'allowed')
  const sheet = device.getByTestId('recipe-ask-sheet')
  const field = sheet.getByTestId('chat-field')
  const newest = sheet.getByTestId('answer-text').first()
  const open = async () => {
    await recipePage(device).getByTestId('recipe-ask').tap()
    await field.waitFor()
  }
  await visit(device, `/thing/${recipeId}`)
  // The browser's region is the US, so switch to metric units.
  await chooseInRecipeMenu(device, 'units')
  await ingredients(device).getByText('200 g').waitFor()

  await device.route('**/v1/chat/threads', (route) => route.abort())
  await open()
  await field.fill('How much sugar?')
  await field.press('Enter')
  await expectMessage(device, 'Couldn’t start that chat')
  await device.unroute('**/v1/chat/threads')
  await device.reload()
  await open()
  await expect.poll(() => field.inputValue()).toBe('How much sugar?')
  await field.press('Enter')
  await newest.getByText('200 g sugar').waitFor()
  await expect.poll(() => field.inputValue()).toBe('')

  await sheet.getByRole('button', { name: 'Close' }).tap()
  await recipePage(device).getByTestId('servings-more').tap()
  await recipePage(device).getByTestId('servings-more').tap()
  await ingredients(device).getByText('300 g').waitFor()
  await open()
  await expect.poll(() => field.inputValue()).toBe('')
  await field.fill('How much sugar?')
  await field.press('Enter')
  await newest.getByText('300 g sugar').waitFor()
})

test('offers to open Settings if AI is off, and says when offline that chat needs a connection', async () => {
  const recipeId = await saveRecipe(devices, 'ben', CAKE)
  const device = await openHome('ben', 'declined')
  const sheet = device.getByTestId('recipe-ask-sheet')
  await visit(device, `/thing/${recipeId}`)
  await recipePage(device).getByTestId('recipe-ask').tap()
  await sheet.getByRole('button', { name: 'Open Settings' }).tap()
  await device.waitForURL('**/settings/**')

  const { ask } = await devices.otherDevice('ben')
  await ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'allowed' } })
  await device.goto(`/thing/${recipeId}`)
  await recipePage(device).getByTestId('recipe-ask').tap()
  await sheet.getByTestId('chat-field').waitFor()
  await device.context().setOffline(true)
  await sheet.getByPlaceholder('Chat needs a connection').waitFor()
})
