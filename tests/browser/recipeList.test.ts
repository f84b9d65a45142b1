import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { fendleOp, noteOp, type TestAccount, thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

async function saveMenu({ push }: TestAccount, recipes: Record<string, string[]>) {
  const noteId = newId()
  await push(noteOp(noteId, { content: 'Our menu', source: 'text' }))
  for (const [name, foods] of Object.entries(recipes)) {
    const id = newId()
    const ingredients = foods.map((text) => ({ text }))
    await push(
      thingOp(id, { kind: 'recipe', name, attributes: { ingredients, totalMinutes: 20 } }),
      {
        entity: 'item_entity',
        entityId: noteId,
        payload: { entityId: id },
      },
    )
  }
  return noteId
}

test('finds recipes by ingredient, marks them as made, and files and deletes them', async () => {
  const ida = await otherDevice('ida')
  await saveMenu(ida, { 'Leek tart': ['leeks', 'butter'], Pesto: ['basil'], Soup: ['leeks'] })
  await ida.push(fendleOp(newId(), { name: 'Spring' }))
  const page = await openHome('ida')
  await page.getByTestId('home-face').getByText('Library').tap()
  await page.getByTestId('kind-tile-recipe').tap()
  const recipe = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) })
  await page.getByText('3 recipes').waitFor()

  await page.getByTestId('list-search').tap()
  const search = page.getByTestId('list-search-field')
  await search.fill('butt')
  await search.press('Home')
  await search.pressSequentially('Leek ')
  await page.getByText('1 of 3 recipes').waitFor()
  await recipe('Leek tart').waitFor()
  await page.goBack()
  await page.getByText('3 recipes', { exact: true }).waitFor()
  await search.waitFor({ state: 'detached' })

  // The filter applies without pressing Return.
  await page.getByTestId('list-filter').tap()
  await page.getByRole('textbox', { name: 'Contains' }).fill('basil')
  await page.getByTestId('filter-show').tap()
  await page.getByTestId('filter-show').waitFor({ state: 'detached' })
  await page.getByText('1 of 3 recipes').waitFor()
  await page.getByRole('button', { name: 'Clear filter basil' }).tap()
  await page.getByText('3 recipes', { exact: true }).waitFor()

  await recipe('Pesto').click({ button: 'right' })
  await page.getByText('Made it', { exact: true }).tap()
  await page.getByRole('button', { name: /^Pesto, ✓ Made/ }).waitFor()

  await keepUndoVisible(page)
  await page.getByRole('button', { name: 'More list actions' }).tap()
  await page.getByText('Select items').tap()
  for (const name of ['Leek tart', 'Soup']) await page.getByRole('checkbox', { name }).tap()
  await page.getByTestId('selection-verb-Add to fendle').tap()
  await page.getByRole('checkbox', { name: /^Spring/ }).tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await expectMessage(page, 'Filed 2 to Spring')

  await recipe('Soup').click({ button: 'right' })
  await page.getByText('Delete', { exact: true }).tap()
  await expectMessage(page, 'Deleted “Soup”')
  await page.getByText('2 recipes').waitFor()
  await page.getByText('Undo', { exact: true }).tap()
  await page.getByText('3 recipes').waitFor()
})

test('counts a recipe as made once less, and says that an empty one has nothing to buy', async () => {
  const { push } = await otherDevice('kim')
  const toast = { kind: 'recipe', name: 'Toast', attributes: { madeCount: 2 }, state: 'made' }
  await push(thingOp(newId(), toast))
  const page = await openHome('kim')
  await visit(page, '/library/recipes')
  const recipe = page.getByRole('button', { name: 'Toast, ✓ Made' })
  await recipe.click({ button: 'right' })
  await page.getByText('Not made', { exact: true }).tap()
  await expectMessage(page, 'Still made once')

  await recipe.click({ button: 'right' })
  await page.getByText('Add to shopping list').tap()
  await page.getByText('This recipe has no ingredients yet').waitFor()
})

test('shows a note’s recipes on a card, and opens their pages', async () => {
  const jon = await otherDevice('jon')
  const noteId = await saveMenu(jon, { 'Leek tart': ['leeks'], Pesto: ['basil'] })
  const page = await openHome('jon')
  await visit(page, `/note/${noteId}`)
  await page.getByRole('button', { name: 'Open the cards' }).tap()
  await page.getByRole('tab', { name: '2 recipes' }).waitFor()
  const tart = page.getByRole('button', { name: /^Leek tart/ })

  await tart.click({ button: 'right' })
  await page.getByText('Remove from this note').tap()
  await page.getByRole('tab', { name: '1 recipe' }).waitFor()
  await tart.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Pesto, 20 min' }).tap()
  await page.getByTestId('recipe-hero').waitFor()
  expect(new URL(page.url()).pathname).toMatch(/^\/thing\//)
})
