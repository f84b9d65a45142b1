import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { useDevices } from './openDevice'

export const PASTA = `# Lemon pasta
Serves 4
## Ingredients
- 350 g rigatoni
- 2 lemons, zest and juice
- salt
## Steps
1. Boil the rigatoni for 10 minutes.
2. Toss it with the lemon.`

type Devices = Pick<ReturnType<typeof useDevices>, 'otherDevice' | 'saveNote'>

export async function saveRecipe(
  { otherDevice, saveNote }: Devices,
  person: string,
  words = PASTA,
): Promise<string> {
  const { rows, allowAi } = await otherDevice(person)
  await allowAi()
  await saveNote(person, words)
  const recipe = () => rows.where(things, Sql`kind = 'recipe'`)[0]
  await expect.poll(recipe).toBeTruthy()
  return recipe()?.id ?? ''
}

export const recipePage = (device: Page) => device.getByTestId('thing-page').last()
export const ingredients = (device: Page) => recipePage(device).getByTestId('recipe-ingredients')

export async function chooseInRecipeMenu(device: Page, row: string): Promise<void> {
  await recipePage(device).getByTestId('thing-more').tap()
  await device.getByTestId(`thing-menu-${row}`).tap()
}
