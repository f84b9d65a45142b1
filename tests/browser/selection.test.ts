import { paths } from '@fendles/core/wire/paths'
import { test } from 'vitest'
import { expectMessage, keepUndoVisible } from './appMessages'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

test('files and deletes selected notes together, and restores them', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/notes')

  const list = page.getByTestId('all-notes')
  const rows = list.getByTestId(/^note-row-/)
  await rows.nth(2).waitFor()
  // Remember the rows by their ids, because more notes are still arriving and the list reuses its rows.
  const three = await rows.evaluateAll((all) => all.slice(0, 3).map((row) => row.dataset.testid))
  const rowOf = (id = '') => page.getByTestId(id)
  const boxOf = (id?: string) => list.getByRole('checkbox').filter({ has: rowOf(id) })
  const [first] = three
  const pickThree = async () => {
    await page.getByRole('button', { name: 'More list actions' }).tap()
    await page.getByText('Select items').tap()
    for (const id of three) await boxOf(id).tap()
    await page.getByText('3 SELECTED').waitFor()
  }
  const undo = page.getByText('Undo', { exact: true })
  await keepUndoVisible(page)

  await pickThree()
  await page.getByRole('button', { name: 'Delete notes' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete notes' }).tap()
  await expectMessage(page, 'Deleted 3')
  await rowOf(first).waitFor({ state: 'detached' })
  await undo.tap()
  await rowOf(first).waitFor()

  await pickThree()
  await page.getByRole('button', { name: 'Add to fendle' }).tap()
  await page.getByRole('checkbox', { name: /^Travel/ }).tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await expectMessage(page, 'Filed 3 to Travel')
  await undo.tap()
  await expectMessage(page, 'Restored 3')
})

test('filters by two fendles tapped in quick succession, and files a note just removed from its fendle', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/notes')
  const list = page.getByTestId('all-notes')
  await page.getByTestId('list-door-fendle').tap()
  const fendles = page.getByRole('group', { name: 'Fendle' }).getByRole('checkbox')
  await fendles.first().waitFor()
  // Both taps come before the list has been drawn again.
  const chosen = ['Home', 'Family']
  await fendles.evaluateAll((rows, names) => {
    const isMeant = (row: Element) => names.some((name) => row.textContent.startsWith(name))
    for (const row of rows.filter(isMeant)) (row as HTMLElement).click()
  }, chosen)
  await page.getByTestId('filter-show').tap()
  for (const name of chosen) {
    await page.getByTestId('list-lane').getByText(name, { exact: true }).waitFor()
  }

  // Block uploads, so that the removal from Home below is still unsent when “File these” is tapped.
  const pushes = `**${paths.sync.push}`
  await page.route(pushes, (route) => route.abort())
  await page.getByRole('button', { name: 'More list actions' }).tap()
  await page.getByText('Select items').tap()
  await list.getByRole('checkbox', { name: /^Where things are/ }).tap()
  await list.getByRole('checkbox', { name: /^Who needs what this week/ }).tap()
  await page.getByRole('button', { name: 'Add to fendle' }).tap()
  // Only one of the two notes is on this fendle. The first tap adds the other one too.
  const home = page.locator('[role=checkbox][aria-checked=mixed]', { hasText: 'Home' })
  await home.tap()
  await page.getByRole('checkbox', { name: /^Home/, checked: true }).tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await expectMessage(page, 'Removed 1 from Home')
  // The other note is still selected, because nothing has changed for it.
  await page.getByTestId('selection-exit').tap()
  await visit(page, '/')
  await page.getByRole('link', { name: 'Unfiled. 1 note' }).tap()
  await page.getByTestId('file-these').waitFor()
  await page.unroute(pushes)
  await page.getByTestId('file-these').tap()
  await page.getByText('Filed 1 note.').waitFor()
  await page.getByText('Everything is filed').or(page.getByText('1 note went to Inbox')).waitFor()
})

test('says whether a note will leave its fendle, and after the move also deselects the note’s task', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).tap()
  const fendle = page.getByTestId('fendle-page')
  await fendle.getByRole('link', { name: /^Window sill, week 3/ }).waitFor()
  await page.getByTestId('fendle-menu').tap()
  await page.getByText('Select items').tap()
  await page.getByRole('checkbox', { name: /^Window sill, week 3/ }).tap()
  await fendle.getByRole('button', { name: /^Tasks, / }).tap()
  await page.getByRole('checkbox', { name: /^Window sill, week 3/ }).tap()
  await page.getByText('2 SELECTED').waitFor()

  await page.getByRole('button', { name: 'Add to fendle' }).tap()
  const confirm = page.getByTestId('picker-confirm')
  const confirmText = (text: string) => confirm.getByText(text)
  const choose = async (role: 'checkbox' | 'radio', text: string) => {
    await page.getByRole(role, { name: /^Work/ }).tap()
    await confirmText(text).waitFor()
  }
  await choose('checkbox', 'They keep the fendles they already have.')
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Discard', exact: true }).tap()

  await page.getByRole('button', { name: 'Move', exact: true }).tap()
  await choose('radio', 'Move 1 note from Garden to Work')
  await confirmText('They leave Garden and the fendles under it.').waitFor()
  await keepUndoVisible(page)
  await page.getByTestId('fendle-picker').getByRole('button', { name: 'Move' }).tap()
  await expectMessage(page, 'Moved 1 to Work')
  await page.getByTestId('selection-exit').waitFor({ state: 'detached' })
})
