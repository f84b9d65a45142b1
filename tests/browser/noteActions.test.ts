import { idFrom } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { editorOf, noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'

const { openHome, saveNote } = useDevices()

const editorButton = (page: Page, label: string) =>
  editorOf(page).getByRole('button', { name: label })

async function choose(page: Page, action: string): Promise<void> {
  await page.getByRole('button', { name: 'More', exact: true }).last().tap()
  const menu = page.getByTestId('note-more')
  await menu.getByText(action, { exact: true }).tap()
  await menu.waitFor({ state: 'detached' })
}

/** Call this before printing. Returns the HTML of the printed page. */
function printedPage(page: Page): Promise<string> {
  return page.evaluate(
    () =>
      new Promise<string>((resolve) => {
        new MutationObserver(() => {
          const frame = document.querySelector<HTMLIFrameElement>('iframe[name=printed-page]')
          if (frame) resolve(frame.srcdoc)
        }).observe(document.body, { childList: true })
      }),
  )
}

test('duplicates, exports, deletes and restores a note with its fendle and tasks', async () => {
  await saveNote('mira', 'Summer <img src=x onerror="document.title=1">')
  const page = await openHome('mira')
  await page.getByTestId('recent-notes').getByText('Summer').tap()
  await noteTextOf(page).focus()
  await page.keyboard.press('ControlOrMeta+End')
  await page.keyboard.type('\n- [ ] Pack the tent')
  await page.getByRole('button', { name: 'Save edits' }).tap()
  await editorButton(page, 'Add to a fendle').tap()
  const picker = page.getByTestId('fendle-picker')
  await picker.getByLabel('Search or create a fendle').fill('Camping')
  await picker.getByRole('button', { name: 'Create Camping' }).tap()
  await picker.getByRole('checkbox', { name: 'Camping', checked: true }).waitFor()
  await picker.getByText('Done').tap()
  await editorButton(page, 'Camping, fendle').waitFor()
  const original = page.url()

  const downloading = page.waitForEvent('download')
  await choose(page, 'Export note')
  expect((await downloading).suggestedFilename()).toMatch(/\.zip$/)
  const printing = printedPage(page)
  await choose(page, 'Print')
  expect(await printing).toContain('Summer &lt;img src=x onerror=')

  await choose(page, 'Duplicate')
  await expect.poll(() => page.url()).not.toBe(original)
  await editorButton(page, 'Camping, fendle').waitFor()
  await expect.poll(() => noteTextOf(page).textContent()).toContain('Pack the tent')
  await page.goBack()

  // Holds the deletion back until the list of deleted notes has said why the note isn't in it yet.
  const sendLater = async (route: Route) => {
    await page.getByText('Still sending your changes').waitFor()
    await route.continue()
  }
  await page.route(`**${paths.sync.push}`, sendLater, { times: 1 })
  await choose(page, 'Delete note')
  await page.getByText('Its 1 task goes with it.').waitFor()
  await page.getByRole('button', { name: 'Delete', exact: true }).tap()
  await expectMessage(page, 'Deleted the note')
  await page.getByRole('button', { name: 'Open settings and profile', exact: true }).tap()
  await page.getByRole('button', { name: 'Recently deleted' }).tap()
  const deleted = page.getByTestId('deleted-notes')
  await deleted.getByText(/Camping/).waitFor()
  await deleted.getByRole('button', { name: 'Restore' }).tap()
  await expectMessage(page, '1 note restored.')
  await deleted.getByRole('button', { name: 'Open' }).tap()
  await editorButton(page, 'Camping, fendle').waitFor()

  const offer = editorButton(page, 'Choose what to restore')
  await offer.waitFor()
  await page.context().setOffline(true)
  await offer.tap()
  const review = page.getByTestId('restore-review')
  await review.getByText('Couldn’t load the choices').waitFor()
  await page.context().setOffline(false)
  await review.getByRole('checkbox', { name: 'Restore Pack the tent', checked: true }).waitFor()
  await review.getByRole('button', { name: 'Save choices' }).tap()
  const progress = editorOf(page).getByText('Getting what you chose…')
  // Confirms the choices to the app, and forwards them to the server after the progress message is visible. Otherwise
  // the message could disappear before this test sees it.
  const tellServer = async (route: Route) => {
    await route.fulfill({ json: { restored: [] } })
    await progress.waitFor()
    await page.request.fetch(route.request())
  }
  await page.route(`**${paths.note.restoreReview(idFrom('*'))}`, tellServer, { times: 1 })
  await page.getByRole('alertdialog').getByRole('button', { name: 'Save choices' }).tap()
  await progress.waitFor()
  await progress.waitFor({ state: 'detached' })
  await choose(page, 'Delete note')
  await page.getByText('Its 1 task goes with it.').waitFor()
})
