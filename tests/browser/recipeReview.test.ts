import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { chooseInRecipeMenu, ingredients, recipePage, saveRecipe } from './recipes'
import { visit } from './visit'

const devices = useDevices()

async function correctAmountOffline(device: Page, amount: string): Promise<void> {
  await device.context().setOffline(true)
  await chooseInRecipeMenu(device, 'edit')
  await device.getByTestId('recipe-edit').getByRole('textbox').nth(1).fill(amount)
  await device.getByTestId('recipe-edit-save').tap()
  await ingredients(device).getByText(amount).waitFor()
}

test('asks which amount to keep after two devices have corrected the same ingredient', async () => {
  const recipeId = await saveRecipe(devices, 'ana')
  const [phone, tablet] = await Promise.all([
    devices.openHome('ana', 'allowed'),
    devices.openHome('ana', 'allowed'),
  ])
  // The browser's region is the US, so switch to metric units.
  await visit(phone, `/thing/${recipeId}`)
  await chooseInRecipeMenu(phone, 'units')
  await ingredients(phone).getByText('350 g').waitFor()
  await tablet.goto(`/thing/${recipeId}`)
  await ingredients(tablet).getByText('350 g').waitFor()

  const band = recipePage(phone).getByTestId('recipe-recovery-band')
  /** Both devices correct the same amount. The tablet's change arrives first, so the phone has to choose. */
  async function clash(
    { theirs, mine }: { theirs: string; mine: string },
    review = () => band.tap(),
  ): Promise<void> {
    await correctAmountOffline(tablet, theirs)
    await correctAmountOffline(phone, mine)
    await tablet.context().setOffline(false)
    const { rows } = await devices.otherDevice('ana')
    const isSaved = () => JSON.stringify(rows.where(recipe_records, Sql`TRUE`)).includes(theirs)
    await expect.poll(isSaved).toBe(true)
    await phone.context().setOffline(false)
    await band.waitFor()
    await review()
    await phone.getByTestId('recipe-recovery').getByText(`${theirs} → ${mine}`).waitFor()
  }

  await clash({ theirs: '400 g', mine: '500 g' })
  await phone.getByTestId('recovery-try-again').tap()
  for (const device of [phone, tablet]) await ingredients(device).getByText('500 g').waitFor()

  await clash({ theirs: '410 g', mine: '510 g' })
  await phone.getByTestId('recovery-keep-saved').tap()
  for (const device of [phone, tablet]) await ingredients(device).getByText('410 g').waitFor()

  // Until the conflict has been resolved, "Edit" opens the review, because nothing else can be saved.
  await clash({ theirs: '420 g', mine: '520 g' }, () => chooseInRecipeMenu(phone, 'edit'))
  // The button says “Keep mine as a new note”.
  await phone.getByTestId('recovery-keep-mine').tap()
  for (const device of [phone, tablet]) await ingredients(device).getByText('420 g').waitFor()
  await phone.getByTestId('app-message').getByText('Open note').tap()
  await noteTextOf(phone).getByText('520 g rigatoni').waitFor()
})
