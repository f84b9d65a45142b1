import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { editorOf, noteTextOf } from './noteEditor'
import { type SharerWithPage, useSharers } from './openSharer'
import { visit } from './visit'

const openSharer = useSharers()

type Pair = { nora: SharerWithPage; elias: SharerWithPage; trips: FendleId }

/** Nora shares "Trips", which contains one note, and Elias has accepted. */
async function shareTrips(): Promise<Pair> {
  const [nora, elias] = await Promise.all([openSharer('nora'), openSharer('elias')])
  const trips = await nora.fendle('Trips')
  await nora.note('Night train to Rome', trips)
  await nora.share({ kind: 'fendle', id: trips }, elias)
  await elias.answer()
  return { nora, elias, trips }
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
const picker = (page: Page) => page.getByTestId('fendle-picker')
const rowOf = (page: Page, id: NoteId) => page.getByTestId(`note-row-${id}`)

async function chooseFendles(page: Page, id: NoteId): Promise<void> {
  await visit(page, `/note/${id}`)
  await noteTextOf(page).waitFor()
  await editorOf(page).getByRole('button', { name: 'Add to a fendle' }).tap()
}

test('says who will see a private note before and after filing it on a shared fendle', async () => {
  const { nora, elias, trips } = await shareTrips()
  await visit(elias.page, `/fendle/${trips}`)
  await elias.page.getByText('Night train to Rome').waitFor()
  const diary = await nora.note('What I really think of Rome')

  await chooseFendles(nora.page, diary)
  const row = picker(nora.page).getByRole('checkbox', { name: /^Trips, 1 note, Shared with elias/ })
  const done = picker(nora.page).getByRole('button', { name: 'Done' })
  await done.waitFor()
  // "Done" is pressed before the app has found out who would see the note.
  await row.evaluate(
    async (...buttons) => {
      for (const element of buttons) {
        if (element instanceof HTMLElement) element.click()
        await Promise.resolve()
      }
    },
    await done.elementHandle(),
  )
  await picker(nora.page)
    .getByText(/^elias\S* will see this note\.$/)
    .waitFor()
  await keepUndoVisible(nora.page)
  await done.tap()
  await expectMessage(nora.page, 'can now see this note')
  await rowOf(elias.page, diary).waitFor()

  await button(nora.page, 'Undo').tap()
  await rowOf(elias.page, diary).waitFor({ state: 'detached' })
  expect(elias.mayRead()).not.toContain(diary)
})

test('opens a note by somebody else after a slow tap, because its row has no menu', async () => {
  const { elias, trips } = await shareTrips()
  await visit(elias.page, `/fendle/${trips}`)
  await button(elias.page, /^Night train to Rome/).click({ delay: 500 })
  await noteTextOf(elias.page).waitFor()
})

test('says who will see a new task or event on a shared fendle, and keeps a task without a fendle private', async () => {
  const { nora, elias, trips } = await shareTrips()
  const { page } = nora
  const [noteId, taskId] = [await nora.note('Luggage', trips), newId()]
  await nora.push(
    thingOp(taskId, { kind: 'task', state: 'open', name: 'Pack', origin: 'person' }),
    { entity: 'item_entity', entityId: noteId, payload: { entityId: taskId } },
  )
  await visit(page, '/tasks')
  await button(page, 'Filter by fendle').tap()
  await page.getByText('Trips', { exact: true }).last().tap()
  const add = async (words: string, isForAll: boolean) => {
    await page.getByRole('button', { name: 'Add', exact: true }).tap()
    await page.getByTestId('capture-unfurl-task').tap()
    await page.getByRole('textbox', { name: 'New task' }).fill(words)
    await page.getByTestId('fendle-chip').getByRole('img', { name: /elias/ }).waitFor()
    if (!isForAll) await button(page, 'Remove the fendle Trips').tap()
    await button(page, 'Add the task').tap()
    await page.getByTestId('new-task').waitFor({ state: 'detached' })
  }
  await add('A present for Elias', false)
  await add('Book the hotel', true)
  await expect.poll(() => Object.keys(elias.sees())).toContain('Book the hotel')
  expect(Object.keys(elias.sees())).not.toContain('A present for Elias')

  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  await page.getByTestId('capture-unfurl-event').tap()
  await button(page, 'No fendle. Choose one').tap()
  await page.getByRole('radio', { name: /^Trips/ }).tap()
  await page.getByTestId('new-event').getByText('Only you see it').waitFor()
})

test('tells a member who looks for the shared fendle that an event can’t go there', async () => {
  const { page } = (await shareTrips()).elias
  await button(page, 'Add').tap()
  await page.getByTestId('capture-unfurl-event').tap()
  await button(page, 'No fendle. Choose one').tap()
  await picker(page).getByRole('textbox').fill('Trips')
  await picker(page).getByText('Only your own fendles can be chosen here.').waitFor()
})

test('the owner can take a member’s note off the fendle and put it back, and the member can take it along when leaving', async () => {
  const { nora, elias, trips } = await shareTrips()
  const tickets = await elias.note('Tickets, both of them')
  await chooseFendles(elias.page, tickets)
  await picker(elias.page)
    .getByRole('checkbox', { name: /^Trips, .*Shared by nora/ })
    .tap()
  await picker(elias.page)
    .getByText(/will see this note\.$/)
    .waitFor()
  await picker(elias.page).getByText('Done').tap()
  await expectMessage(elias.page, 'can now see this note')

  await visit(nora.page, `/fendle/${trips}`)
  // This heading appears once notes from other people are listed above Nora's own.
  await nora.page.getByRole('heading', { name: 'Your notes' }).waitFor()
  await rowOf(nora.page, tickets).click({ button: 'right' })
  await nora.page.getByText('Take off Trips').tap()
  await keepUndoVisible(nora.page)
  // Stop the clock, because "Undo" is only offered for a few seconds, and the server may take longer.
  await nora.page.clock.setFixedTime(new Date())
  await nora.page.getByRole('alertdialog').getByRole('button', { name: 'Take off' }).tap()
  await rowOf(nora.page, tickets).waitFor({ state: 'detached' })
  await expect.poll(() => elias.fendlesOf(tickets)).toEqual([elias.inboxId])
  await button(nora.page, 'Undo').tap()
  await rowOf(nora.page, tickets).waitFor()
  await expect.poll(() => elias.fendlesOf(tickets)).toEqual([trips])

  await leave(elias, { trips, tickets }, /^Leave, and take my note/)
  await rowOf(nora.page, tickets).waitFor({ state: 'detached' })
  await elias.page.getByText('You left Trips.').waitFor()
})

test('lets a person take their note off a fendle that they have already left', async () => {
  const { nora, elias, trips } = await shareTrips()
  const tickets = await elias.note('Tickets, both of them', trips)
  await visit(nora.page, `/fendle/${trips}`)
  await leave(elias, { trips, tickets }, /^Leave, and keep my note/)
  await elias.page.getByText('You left Trips. Your 1 note is still on it.').waitFor()
  await rowOf(nora.page, tickets).waitFor()
  await visit(elias.page, '/settings/sharing')
  await elias.page.getByText('Your 1 note is still on it', { exact: true }).waitFor()
  await visit(elias.page, `/fendle/${trips}`)
  await button(elias.page, 'Take it off').tap()
  await rowOf(nora.page, tickets).waitFor({ state: 'detached' })
})

test('a member can filter lists by the shared fendle, and sees its name on the page of a thing', async () => {
  const { elias, trips } = await shareTrips()
  const { page } = elias
  const [tickets, guide] = [await elias.note('Tickets', trips), newId()]
  await elias.push(
    thingOp(guide, { kind: 'book', name: 'Rome on foot' }),
    thingOp(newId(), { kind: 'book', name: 'Emma' }),
    { entity: 'item_entity', entityId: tickets, payload: { entityId: guide } },
  )
  await visit(page, `/library/books?fendle=${trips}`)
  await page.getByText('1 of 2 books').waitFor()
  await page.getByTestId(`thing-row-${guide}`).tap()
  await page.getByTestId(`lives-in-${trips}`).getByText('Trips').waitFor()
})

type TripsWithNote = { trips: FendleId; tickets: NoteId }

async function leave({ page }: SharerWithPage, { trips, tickets }: TripsWithNote, choice: RegExp) {
  await visit(page, `/fendle/${trips}`)
  // Wait for the note, because the app only asks what to do with notes that are on this device.
  await rowOf(page, tickets).waitFor()
  await page.getByTestId('fendle-sharing-line').tap()
  await button(page, 'Leave Trips').tap()
  await button(page, choice).tap()
}

test('a member’s new note says where it was saved, and that others see its tasks, but not its sub-notes', async () => {
  const { elias, trips } = await shareTrips()
  const { page } = elias
  await visit(page, `/fendle/${trips}`)
  await button(page, 'More fendle actions').tap()
  await button(page, 'New note').tap()
  await noteTextOf(page).fill('Beds in Rome')
  await button(page, 'Save the note').tap()
  await visit(page, '/')
  await page.getByText('Saved to Trips', { exact: true }).waitFor()

  await page.getByRole('link', { name: /^Beds in Rome/ }).tap()
  await button(page, 'More').last().tap()
  await button(page, 'New sub-note').tap()
  await page.getByText('Only you will see it.').waitFor()
  await page.keyboard.type('Ask for a quiet room')
  await page.keyboard.press('Enter')
  await button(page, 'Open the cards').tap()
  await page.getByText(/^nora\S* will see what you add\.$/).waitFor()
})

test('suggests a shared fendle for a note, but doesn’t file the note there automatically', async () => {
  const { elias, trips } = await shareTrips()
  await expect.poll(() => Object.keys(elias.sees())).toHaveLength(2)
  await elias.allowAi()
  const id = await elias.note('Beds in the night train to Rome')
  await visit(elias.page, `/note/${id}`)
  await editorOf(elias.page)
    .getByText(/^Also fits Trips\. nora\S* will see this note\.$/)
    .waitFor()
  expect(elias.fendlesOf(id)).toEqual([elias.inboxId])
  await editorOf(elias.page).getByRole('button', { name: 'Add', exact: true }).tap()
  await expectMessage(elias.page, 'can now see this note')
  await expect.poll(() => elias.fendlesOf(id)).toContain(trips)
})

test('asks before moving or deleting a fendle if other people would see it or lose it, and says who will see a new one', async () => {
  const { nora, elias, trips } = await shareTrips()
  const diary = await nora.fendle('Diary')
  await nora.note('Dear diary', diary)
  const { page } = nora
  const edit = async (id: FendleId) => {
    await visit(page, `/fendle/${id}`)
    await button(page, 'More fendle actions').tap()
    await button(page, 'Edit fendle').tap()
  }
  await edit(diary)
  await page.getByTestId('edit-fendle').getByText('Place').tap()
  await page
    .getByTestId('fendle-place')
    .getByRole('radio', { name: /^Trips/ })
    .tap()
  await button(page, 'Move').last().tap()
  await page.getByText(/^elias\S* will see its 1 note\.$/).waitFor()
  await button(page, 'Move').last().tap()
  await expect.poll(() => elias.sees()).toMatchObject({ Diary: 'editor', 'Dear diary': 'editor' })
  await button(page, 'Done').tap()
  await page.getByTestId('edit-fendle').waitFor({ state: 'detached' })

  await edit(trips)
  // The others can read the description.
  await page
    .getByTestId('edit-fendle')
    .getByText(/^Shared with elias/)
    .waitFor()
  await button(page, 'New fendle inside').tap()
  const newFendle = page.getByTestId('new-fendle')
  await newFendle.getByText(/^Shared with elias/).waitFor()
  await page.keyboard.press('Escape')
  await newFendle.waitFor({ state: 'detached' })
  await button(page, 'Delete fendle').tap()
  await page.getByText(/^elias\S* will lose this fendle and its 2 notes\.$/).waitFor()
  await button(page, 'Delete').last().tap()
  await expect.poll(() => elias.sees()).toEqual({})
})

test('says that other people’s notes leave a fendle that is moved out of a shared one', async () => {
  const { nora, elias, trips } = await shareTrips()
  const hotels = await nora.fendle('Hotels', trips)
  const { page } = nora
  await visit(page, `/fendle/${hotels}`)
  await elias.note('Beds in Rome', hotels)
  await page.getByText('Beds in Rome').waitFor()
  await button(page, 'More fendle actions').tap()
  await button(page, 'Edit fendle').tap()
  await page.getByTestId('edit-fendle').getByText('Place').tap()
  await page.getByTestId('fendle-place').getByRole('radio', { name: 'Top level' }).tap()
  await button(page, 'Move').last().tap()
  await expectMessage(
    page,
    'can no longer see this fendle. The 1 note they added leaves the fendle',
  )
})
