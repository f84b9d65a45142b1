import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { startTestProvider } from '../../server/ai/testProvider'
import { fendlesOfNote } from '../../server/operations/noteFilings'
import { fendleOp, noteOp } from '../../server/operations/testAccount'
import { expectMessage } from './appMessages'
import { useDevices } from './openDevice'
import { visit } from './visit'

const provider = await startTestProvider()
afterAll(() => provider.stop())
const { openHome, otherDevice } = useDevices(() => ({ ai: provider.settings }))

// The model is certain that the first two notes of each question belong on "Garden".
provider.answer = (_material, question) => {
  if (question !== 'fits') return { fendles: [], merges: [], moves: [], things: [], tasks: [] }
  const fit = { fendle_path: 'Garden', sentence: null, confidence: 0.95 }
  return {
    notes: [
      { ...fit, note: 'n1' },
      { ...fit, note: 'n2' },
    ],
  }
}

async function openLibrary(name: string, inbox: readonly string[]) {
  const person = await otherDevice(name)
  const garden: FendleId = newId()
  const kitchen: FendleId = newId()
  const filing = (entityId: NoteId, categoryId: string) => ({
    entity: 'item_category',
    entityId,
    payload: { categoryId },
  })
  await person.push(fendleOp(garden, { name: 'Garden' }), fendleOp(kitchen, { name: 'Kitchen' }))
  async function addToInbox(content: string): Promise<NoteId> {
    const id: NoteId = newId()
    await person.push(noteOp(id, { content, source: 'text' }), filing(id, person.inboxId))
    // Marks the note as already processed, so that the model isn't asked about it now.
    person.rows.updateWhere(notes, { classification_status: 'classified' }, Sql`TRUE`)
    return id
  }
  const ids: NoteId[] = []
  for (const content of inbox) ids.push(await addToInbox(content))
  const moveToKitchen = (id: NoteId) => person.push(filing(id, kitchen))
  return { person, garden, ids, moveToKitchen, addToInbox }
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function runNow(page: Page, result: string): Promise<void> {
  await button(page, 'Run').tap()
  await page.getByTestId('last-pass').getByText(result).waitFor()
}

test('lets the Librarian make allowed changes, reports them, and undoes single ones', async () => {
  const { person, ids, moveToKitchen, addToInbox } = await openLibrary('anna', ['Weeds', 'Plums'])
  const page = await openHome('anna', 'allowed')
  await visit(page, '/settings/librarian')
  await page.getByText('instead of waiting for tonight').waitFor()
  await page.route(`**${paths.librarian.runs}`, async (route) => {
    if (route.request().method() !== 'POST') return route.fallback()
    // The server begins the run, but its answer is lost.
    await route.fetch()
    await route.abort()
  })
  await runNow(page, 'Looked at 2 notes, moved 2.')
  await expectMessage(page, 'Finished just now')
  await page.unrouteAll()

  await moveToKitchen(at(ids, 0))
  await button(page, 'What changed').tap()
  const changes = page.getByTestId('what-changed')
  const change = (note: string) =>
    changes.getByTestId(/^change-/).filter({ hasText: `Moved “${note}” to Garden` })
  await change('Plums').getByRole('button', { name: 'Undo' }).press('Enter')
  await change('Plums').getByText('Undone').waitFor()
  await change('Weeds').locator('button:focus').waitFor()
  expect(fendlesOfNote(person, at(ids, 1))).toEqual([person.inboxId])
  await change('Weeds').getByRole('button', { name: 'Undo' }).tap()
  await change('Weeds').getByText('This note has been moved in the meantime.').waitFor()
  await changes.getByRole('button', { name: 'Close' }).tap()

  // The setting applies from the next run on.
  await page.getByRole('button', { name: 'What it may do alone' }).tap()
  const mayFile = page.getByRole('switch', { name: 'File notes' })
  await mayFile.tap()
  await expect.poll(() => mayFile.getAttribute('aria-checked')).toBe('false')
  await button(page, 'Back').last().tap()
  await addToInbox('Seeds')
  await runNow(page, '1 new suggestion for you.')
  await page.getByTestId('waiting').getByText('1 to decide').waitFor()
})

test('shows the Librarian’s changes on the home screen, and undoes all of them on every device', async () => {
  const { person, garden, ids } = await openLibrary('bea', ['Weeds', 'Plums'])
  const page = await openHome('bea', 'allowed')
  const other = await openHome('bea', 'allowed')
  await visit(page, '/settings/librarian')
  await runNow(page, 'moved 2')
  await visit(page, '/')
  const receipt = (on: Page) => on.getByTestId('receipts').getByText('Looked at 2 notes, moved 2.')
  await receipt(other).waitFor()
  await page.getByTestId('receipts').getByRole('button', { name: 'Undo' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Put it back' }).tap()
  await expectMessage(page, 'Put back 2 changes')
  await receipt(page).waitFor({ state: 'detached' })
  await receipt(other).waitFor({ state: 'detached' })
  expect(ids.flatMap((id) => fendlesOfNote(person, id))).not.toContain(garden)
})

test('disables the Librarian while AI is off, and says while offline what couldn’t be loaded', async () => {
  const page = await openHome('cleo')
  await visit(page, '/settings/librarian')
  await page.getByTestId('librarian-ai-off').waitFor()
  expect(await button(page, 'Run').isDisabled()).toBe(true)
  expect(await page.getByRole('switch', { name: 'Work at night' }).isDisabled()).toBe(true)
  await page.getByText('Nothing to decide').waitFor()

  await page.context().setOffline(true)
  await page.getByText('Couldn’t check what’s waiting.').waitFor()
  await button(page, 'What changed').tap()
  await page.getByText('This list needs a connection.').waitFor()
  await page.context().setOffline(false)
  await page.getByText('Nothing in the last 30 days').waitFor()
})

test('fits the Librarian’s settings on a small phone with large text', async () => {
  const page = await openHome('dora', 'allowed')
  await page.setViewportSize({ width: 320, height: 640 })
  for (const address of ['/settings/librarian', '/settings/librarian/autonomy']) {
    await page.goto(address)
    await page.addStyleTag({ content: 'html { font-size: 32px }' })
    await page.getByRole('switch').first().waitFor()
    const isWide = () =>
      page.evaluate(
        () => document.documentElement.scrollWidth > document.documentElement.clientWidth,
      )
    await expect.poll(isWide).toBe(false)
  }
})
