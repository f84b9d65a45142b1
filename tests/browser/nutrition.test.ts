import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { recipePage, saveRecipe } from './recipes'
import { visit } from './visit'

const devices = useDevices()

const PASTA = `# Pesto pasta
Serves 4
## Ingredients
- 400 g rigatoni
- 2 tbsp olive oil
- 1 jar of Hilda’s green stuff
- salt
## Steps
1. Boil the rigatoni for 10 minutes.`

const sheet = (device: Page) => device.getByTestId('nutrition-sheet')
const energy = (device: Page) => device.getByTestId('nutrition-energy')

async function openNutrition(device: Page, recipeId: string): Promise<void> {
  await visit(device, `/thing/${recipeId}`)
  await recipePage(device).getByTestId('recipe-nutrition').tap()
  await sheet(device).waitFor()
}

test('shows the same nutrition and corrections on all devices', async () => {
  const recipeId = await saveRecipe(devices, 'ana', PASTA)
  const [phone, tablet] = await Promise.all([devices.openHome('ana'), devices.openHome('ana')])
  await openNutrition(phone, recipeId)
  await openNutrition(tablet, recipeId)
  // One serving has 100 g of pasta and half a spoon of oil. The jar is unknown, so the sum is marked as incomplete.
  await energy(phone).getByText('432+').waitFor()
  await sheet(phone)
    .getByText('Leaves out Hilda’s green stuff: no food found for it yet.')
    .waitFor()

  // The person enters what is in the jar: 200 g, with 500 kcal per 100 g.
  await phone.getByTestId('nutrition-next').tap()
  await phone.getByTestId('food-package').tap()
  await phone.getByTestId('package-calories').fill('500')
  await phone.getByTestId('package-fat').fill('50')
  await phone.getByTestId('package-carbs').fill('5')
  await phone.getByTestId('package-protein').fill('5')
  await phone.getByTestId('package-save').tap()
  await phone.getByTestId('food-weight').tap()
  await phone.getByTestId('weight-grams').fill('200')
  await phone.getByTestId('weight-save').tap()
  await phone.getByTestId('ingredient-food').getByLabel('Close').tap()
  await energy(phone).getByText('682', { exact: true }).waitFor()
  await energy(tablet).getByText('682', { exact: true }).waitFor()

  await tablet.getByTestId('nutrition-ingredient').filter({ hasText: 'olive oil' }).tap()
  await tablet.getByTestId('food-change').tap()
  await tablet.getByTestId('food-search').fill('butter')
  await tablet
    .getByTestId('food-found')
    .filter({ hasText: /^Butter/ })
    .first()
    .tap()
  await tablet.getByTestId('food-change').getByText('Butter').waitFor()
  await expect.poll(() => energy(phone).innerText()).not.toContain('682')
  await phone.getByTestId('nutrition-ingredient').filter({ hasText: 'Butter' }).waitFor()
})
