import { newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { fendleOp, noteOp, type TestAccount, thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { drag } from './drag'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

async function save({ push }: TestAccount, kind: string, names: readonly string[]) {
  const ids = new Map(names.map((name) => [name, newId()]))
  await push(...[...ids].map(([name, id]) => thingOp(id, { kind, name })))
  return ids
}

const tile = (page: Page, name: string) =>
  page.getByRole('button', { name: new RegExp(`^${name}`) })

test('opens a list filtered by fendle, removes the filter, and deletes and restores several books', async () => {
  const ana = await otherDevice('ana')
  const books = await save(ana, 'book', ['Emma', 'Dune', 'Momo'])
  const shelf = newId()
  await ana.push(fendleOp(shelf, { name: 'Shelf' }), {
    entity: 'entity_category',
    entityId: books.get('Emma') ?? '',
    payload: { categoryId: shelf },
  })
  const page = await openHome('ana')
  await visit(page, `/library/books?fendle=${shelf}`)
  await page.getByText('1 of 3 books').waitFor()
  await tile(page, 'Dune').waitFor({ state: 'detached' })
  await page
    .getByTestId('list-lane')
    .getByRole('button', { name: /^(Clear|Remove)/ })
    .tap()
  await page.getByText('3 books').waitFor()

  await keepUndoVisible(page)
  await page.getByRole('button', { name: 'More list actions' }).tap()
  await page.getByText('Select items').tap()
  await page.getByRole('checkbox', { name: 'Emma' }).tap()
  await page.getByRole('checkbox', { name: 'Momo' }).tap()
  await page.getByTestId('selection-verb-Delete').tap()
  await page.getByText('Delete 2 books?').waitFor()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  await expectMessage(page, 'Deleted 2')
  await page.getByText('1 book', { exact: true }).waitFor()
  await page.getByText('Undo', { exact: true }).tap()
  await page.getByText('3 books').waitFor()
})

test('marks an article as read by swiping its row, and a film as watched in the menu of its poster', async () => {
  const ben = await otherDevice('ben')
  await save(ben, 'article_paper', ['On tides', 'On moss'])
  await save(ben, 'movie_tv', ['Arrival'])
  const page = await openHome('ben')
  await visit(page, '/library/articles')
  const row = page.getByText('On tides')
  const { y } = await boxAtRest(row)
  const swipeToMark = async () => {
    // On a busy machine, the start of the swipe can count as a hold. That opens the row's menu, so close it first.
    await page.keyboard.press('Escape')
    await drag(page, { from: y + 8, to: y + 8, x: 120, toX: 240 })
    const markRead = page.getByTestId('swipe-Mark read')
    return markRead.tap({ timeout: 10_000 }).then(() => 'marked', String)
  }
  await expect.poll(swipeToMark).toBe('marked')
  await page.getByTestId('list-option-state-read').tap()
  await page.getByText('1 of 2 articles').waitFor()

  await visit(page, '/library/movies')
  await tile(page, 'Arrival').click({ button: 'right' })
  await page.getByText('Mark watched').tap()
  await page.getByTestId('watched-yesterday').tap()
  await tile(page, 'Arrival, watched').waitFor()
})

test('moves the keyboard focus to the next task after a tick, and back with Undo', async () => {
  const { push } = await otherDevice('lina')
  // Long enough for the list to reuse the elements of rows.
  for (let number = 10; number < 70; number += 1) {
    const [noteId, taskId, name] = [newId(), newId(), `Job ${number}`]
    await push(
      noteOp(noteId, { content: name, source: 'text' }),
      thingOp(taskId, { name, kind: 'task', state: 'open', origin: 'person' }),
      { entity: 'item_entity', entityId: noteId, payload: { entityId: taskId } },
    )
  }
  const page = await openHome('lina')
  await page.getByRole('tab', { name: 'Tasks' }).tap()
  await page.getByRole('tab', { name: 'No date' }).tap()
  const boxes = page.getByTestId('task-list-noDate').getByRole('checkbox')
  const names = () => boxes.evaluateAll((all) => all.map((box) => box.ariaLabel))
  const focused = () => page.evaluate(() => document.activeElement?.ariaLabel)
  await boxes.nth(5).focus()
  const [first, second, third] = (await names()).slice(5)
  await page.keyboard.press('Space')
  await expect.poll(focused).toBe(second)
  await page.keyboard.press('Space')
  await expect.poll(focused).toBe(third)
  await page.keyboard.press('Control+z')
  await expect.poll(focused).toBe(second)
  expect(await names()).not.toContain(first)
})
