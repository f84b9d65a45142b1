import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { keepUndoVisible } from './appMessages'
import { editorOf, noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'

const { openHome } = useDevices()

const tagsOf = (page: Page) => editorOf(page).getByRole('group', { name: 'Fendles' })
const tagOf = (page: Page, label: string) => tagsOf(page).getByRole('button', { name: label })

async function write(page: Page, words: string): Promise<void> {
  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  await page.getByTestId('capture-unfurl-note').tap()
  const note = editorOf(page).getByRole('textbox', { name: 'Note' })
  await expect.poll(() => note.evaluate((element) => element.matches(':focus'))).toBe(true)
  await page.keyboard.type(words)
  await page.getByRole('button', { name: 'Open as a full page' }).tap()
  await page.getByTestId('composer-send').waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Save the note' }).tap()
  await page.waitForURL('**/note/*')
}

async function goHome(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Back' }).tap()
}

async function takeOff(page: Page, fendle: string): Promise<void> {
  await tagOf(page, fendle).tap()
  await page.getByText('Remove from this fendle').tap()
  await tagOf(page, fendle).waitFor({ state: 'detached' })
}

test('files new notes like a similar note that the person filed by hand', async () => {
  const page = await openHome('nora', 'allowed')
  await write(page, 'Feed the sourdough starter')
  await tagOf(page, 'Add to a fendle').tap()
  const picker = page.getByTestId('fendle-picker')
  const search = picker.getByLabel('Search or create a fendle')
  await search.fill('Bread')
  await search.press('Enter')
  await picker.getByRole('checkbox', { name: 'Bread', checked: true }).waitFor()
  await picker.getByText('Done').tap()
  await tagOf(page, 'Bread, fendle').waitFor()

  await goHome(page)
  await write(page, 'Sourdough for Anna and Peter')
  await tagOf(page, 'Bread, fendle').waitFor()
  await tagOf(page, 'Best guess').tap()
  await tagOf(page, 'Best guess').waitFor({ state: 'detached' })

  // A note that says too little is filed again after more has been written.
  await goHome(page)
  await write(page, 'Tuesday')
  await tagOf(page, 'Inbox, fendle').waitFor()
  await noteTextOf(page).focus()
  await page.keyboard.type('Sourdough for Anna. ')
  await goHome(page)
  await page.getByTestId('recent-notes').getByText('Sourdough for Anna. Tuesday').tap()
  await tagOf(page, 'Bread, fendle').waitFor()
  await goHome(page)
  await page.getByTestId('recent-notes').getByText('Sourdough for Anna and Peter').tap()
  await tagOf(page, 'Bread, fendle').waitFor()

  await page.context().setOffline(true)
  await keepUndoVisible(page)
  await takeOff(page, 'Bread, fendle')
  await page.getByTestId('app-message').getByText('Undo').tap()
  await takeOff(page, 'Bread, fendle')
  await tagsOf(page).getByText('Waiting to sync').waitFor()
  await page.context().setOffline(false)
  await tagsOf(page).getByText('Waiting to sync').waitFor({ state: 'detached' })
  await tagsOf(page).getByText('Add to a fendle').waitFor()

  // The message with “Undo” stays visible on other pages and doesn't cover the tabs.
  await goHome(page)
  await page.getByRole('tab', { name: 'Tasks' }).tap()
  await page.getByTestId('app-message').waitFor()
})
