import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestSite, type TestSite } from '../../server/links/testSite'
import { thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { useDevices } from './openDevice'
import { ingredients, PASTA, saveRecipe } from './recipes'
import { visit } from './visit'

let site: TestSite
beforeAll(async () => {
  site = await startTestSite()
})
afterAll(() => site.stop())
const devices = useDevices(() => ({ ownSites: [site.origin] }))
const { openHome, otherDevice, saveNote } = devices

async function chooseInNoteMenu(page: Page, row: string): Promise<void> {
  await page.getByRole('button', { name: 'More', exact: true }).tap()
  await page.getByText(row, { exact: true }).tap()
}

test('offers to restore a deleted recipe when its note is read again', async () => {
  const recipeId = await saveRecipe(devices, 'mia')
  const { push } = await otherDevice('mia')
  await push(thingOp(recipeId, {}, { op: 'delete' }))
  const page = await openHome('mia', 'allowed')
  await page.getByText('Lemon pasta').first().tap()
  await keepUndoVisible(page)
  await chooseInNoteMenu(page, 'Read as recipe')
  await page.getByText('Review', { exact: true }).tap()
  await page.getByText('You removed this recipe. The note still has it.').waitFor()
  await page.getByTestId('reading-restore').tap()
  await page.getByRole('alertdialog').getByText('Restore', { exact: true }).tap()
  await expectMessage(page, 'Saved recipe restored')
  await page.getByText('What the note says is saved.').waitFor()
})

test('saves a found recipe as a version of another recipe, even after a reload', async () => {
  const { rows, push, allowAi } = await otherDevice('noa')
  await allowAi()
  const noteId = await saveNote('noa', `${PASTA}\n${PASTA.replace('Lemon pasta', 'Leek pasta')}`)
  const recipes = () => rows.where(things, Sql`kind = 'recipe'`)
  await expect.poll(() => recipes().length).toBe(2)
  const dinner = newId()
  const attributes = { ingredients: [{ text: 'pasta' }] }
  await push(thingOp(dinner, { kind: 'recipe', name: 'Dinner', attributes }), {
    entity: 'item_entity',
    entityId: noteId,
    payload: { entityId: dinner },
  })
  const page = await openHome('noa', 'allowed')
  await visit(page, `/note/${noteId}/recipes`)
  const card = page.getByTestId(`reading-${dinner}`)
  await card.getByTestId('reading-again').tap()
  await card.getByRole('checkbox', { name: 'Leek pasta' }).tap()
  await card.getByTestId('reading-into').tap()
  await page.getByRole('dialog').getByText('Dinner', { exact: true }).tap()
  await card.getByText('Another version of “Dinner”').waitFor()
  await page.reload()
  await card.getByText('Another version of “Dinner”').waitFor()

  await page.context().setOffline(true)
  await card.getByText('Connect to the internet first').waitFor()
  await page.context().setOffline(false)
  await card.getByTestId('reading-save').tap()
  await ingredients(page).waitFor()
  expect(new URL(page.url()).pathname).toBe(`/thing/${dinner}`)
})

test('offers to type in a recipe that can’t be read from the link in a note', async () => {
  const recipe = '{"@type": "Recipe", "name": "Fish pie"}'
  site.pages.set(
    '/pie',
    `<title>Fish pie</title><script type="application/ld+json">${recipe}</script>`,
  )
  const { rows, allowAi } = await otherDevice('ida')
  await allowAi()
  const noteId = await saveNote('ida', `For a grey week: ${site.origin}/pie`)
  const page = await openHome('ida', 'allowed')
  await visit(page, `/note/${noteId}`)
  await page.getByTestId('rail-tab-recipe').tap()
  const typeIn = page.getByTestId('recipe-type-in')
  // Wait until the card has stopped moving. Tapping a moving element would scroll to it and bring the previous card
  // back.
  let last: number | undefined
  await expect
    .poll(
      async () => {
        const before = last
        last = (await typeIn.boundingBox())?.x
        return last === before ? last : null
      },
      // A longer interval, because a busy machine may not draw anything for a while.
      { interval: 300 },
    )
    .toBeLessThan(200)
  await page.getByText('Try again', { exact: true }).tap()
  await expectMessage(page, 'Still no recipe found there')
  await typeIn.tap()
  await page.getByTestId('recipe-edit-add-ingredients').tap()
  await page.keyboard.type('1-1/2 cups peas')
  await page.getByTestId('recipe-edit-save').tap()
  await ingredients(page).getByText('peas', { exact: false }).waitFor()
  const [typed] = rows.where(things, Sql`kind = 'recipe'`)
  expect(typed?.name).toBe('Fish pie')
  // Wait until the form has closed, because going back would only close the form.
  await page.getByTestId('recipe-edit').waitFor({ state: 'detached' })
  await page.goBack()
  await page.getByTestId(`recipe-${typed?.id}`).waitFor()
  expect(await page.getByTestId('recipe-type-in').count()).toBe(0)
})

test('offers to type in a recipe on the card of a link that can’t be opened', async () => {
  const { allowAi } = await otherDevice('uma')
  await allowAi()
  const noteId = await saveNote('uma', `${site.origin}/recipes/gone`)
  const page = await openHome('uma', 'allowed')
  await visit(page, `/note/${noteId}`)
  await page.getByText('Type it in', { exact: true }).first().tap()
  await page.getByTestId('recipe-edit-add-ingredients').waitFor()
})

test('checks saved recipes for updates, and can continue after a reload', async () => {
  const { push } = await otherDevice('lea')
  const noteId = await saveNote('lea', 'Our menu')
  for (const name of ['Soup', 'Tart']) {
    const id = newId()
    const attributes = { ingredients: [{ text: 'leeks' }] }
    await push(thingOp(id, { kind: 'recipe', name, attributes }), {
      entity: 'item_entity',
      entityId: noteId,
      payload: { entityId: id },
    })
  }
  const page = await openHome('lea', 'allowed')
  await visit(page, '/settings')
  await page.getByText('2 left to check').waitFor()
  await page.context().setOffline(true)
  await page.getByText('Check recipes', { exact: true }).tap()
  await expectMessage(page, 'There is no connection.')
  await page.context().setOffline(false)

  let requestCount = 0
  // The request for the second recipe is kept waiting.
  await page.route(`**${paths.recipe.nextReread}`, async (route) => {
    requestCount += 1
    if (requestCount === 1) await route.continue()
  })
  await page.getByText('Check recipes', { exact: true }).tap()
  await page.getByText('Updating recipes · 1 left').waitFor()
  await page.reload()
  await page.getByText('1 left to check').waitFor()
  await page.unrouteAll()
  await page.getByText('Check recipes', { exact: true }).tap()
  await expectMessage(page, 'Finished checking your recipes.')
})
