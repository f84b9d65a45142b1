import { type FendleId, type FreeId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { fendlesOfNote } from '../../server/operations/noteFilings'
import { fendleOp, noteOp, openTestAccount } from '../../server/operations/testAccount'
import { startTestServer, type TestServer } from '../../server/testServer'
import { appears } from './appears'
import { expectMessage } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { drag } from './drag'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ appFolder: TEST_BUILD.folder })
})
afterAll(() => server.stop())
afterAll(stopFreePhones)

/** A library with notes "Seed 1", "Seed 2" and so on. The Librarian proposes to move them to "Garden". */
async function openGarden(proposed: number) {
  const anna = await openTestAccount(server)
  await anna.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'declined' } })
  const garden: FreeId = newId()
  await anna.push(fendleOp(garden, { name: 'Garden' }))
  const seeds: FreeId[] = []
  const account = anna.userId
  async function propose(count: number): Promise<void> {
    const added = Array.from({ length: count }, () => newId())
    const first = seeds.length + 1
    seeds.push(...added)
    await anna.push(
      ...added.map((id, index) => noteOp(id, { content: `Seed ${first + index}`, source: 'text' })),
    )
    const acts = added.map((itemId) => ({
      opType: 'move_item' as const,
      payload: { itemId, categoryIds: [garden as FendleId] },
    }))
    await server.context.librarian.proposeActs({ account, source: 'librarian', title: '', acts })
  }
  if (proposed > 0) await propose(proposed)
  const person = server.context.people.ownerOf(account)
  if (!person) throw new Error('The library has no owner.')
  return {
    anna,
    propose,
    /** The numbers of the notes that are already on "Garden". */
    planted: () =>
      seeds.flatMap((id, index) => (fendlesOfNote(anna, id).includes(garden) ? index + 1 : [])),
    async openCards(): Promise<Page> {
      const page = await openHomeOf(oneTimeAddress(server, person.id))
      await page
        .getByTestId('home')
        .getByRole('button', { name: /Catch up/ })
        .click()
      await page.getByTestId('front-card').waitFor()
      return page
    },
  }
}

const expectFront = (page: Page, title: string) =>
  page.getByTestId('front-card').getByText(title, { exact: true }).waitFor()
const undoOf = (page: Page, text: string) =>
  page
    .getByTestId('decided')
    .locator('div', { has: page.getByText(text, { exact: true }) })
    .getByRole('button', { name: 'Undo' })
    .last()

test('accepts and skips proposals by swiping, with the mouse and with the keyboard', async () => {
  const { planted, openCards } = await openGarden(6)
  const page = await openCards()
  // Repeats the swipe, because a busy machine can miss a touch on a card that has just appeared.
  const swipeTo = async (next: string, direction: 1 | -1) => {
    const card = page.getByTestId('front-card')
    const trySwipe = async () => {
      const { x, y, width } = await boxAtRest(card)
      const middle = x + width / 2
      await drag(page, { from: y + 30, to: y + 34, x: middle, toX: middle + direction * 150 })
      return appears(card.getByText(next, { exact: true }))
    }
    await expect.poll(trySwipe).toBe(true)
  }
  await expectFront(page, 'Seed 1')
  await swipeTo('Seed 2', 1)
  await swipeTo('Seed 3', -1)
  await expect.poll(planted).toEqual([1])

  // The second press must not accept the next card.
  await page.getByTestId('accept-card').dblclick()
  await expectFront(page, 'Seed 4')
  // Drags the card by its link with the mouse, which must not open the link.
  const link = page.getByTestId('front-card').getByText('Open note')
  const { x, y } = await boxAtRest(link)
  await page.mouse.move(x + 10, y + 8)
  await page.mouse.down()
  await page.mouse.move(x + 90, y + 10, { steps: 5 })
  await page.mouse.move(x + 190, y + 10, { steps: 5 })
  await page.mouse.up()
  await expectFront(page, 'Seed 5')
  // The focus must stay on the button when the next card appears.
  await page.getByTestId('skip-card').focus()
  await page.keyboard.press('ArrowRight')
  await expectFront(page, 'Seed 6')
  await expectMessage(page, 'Seed 6')
  await page.keyboard.press('ArrowLeft')
  await page.getByTestId('caught-up').waitFor()
  await expect.poll(planted).toEqual([1, 3, 4, 5])
  await page.getByText('4 notes moved').waitFor()
  await page.getByText('2 skipped').waitFor()
})

test('accepts and skips several proposals at once, undoes both decisions, and updates a second device', async () => {
  const { planted, openCards } = await openGarden(5)
  const [page, other] = [await openCards(), await openCards()]
  await page.getByTestId('see-together').click()
  // All five are selected at first, so this deselects three.
  for (const seed of ['Seed 3', 'Seed 4', 'Seed 5']) {
    await page.getByRole('checkbox', { name: seed }).click()
  }
  // The checkboxes keep their state while the checklist is closed.
  await page.keyboard.press('Escape')
  await page.getByTestId('checklist').waitFor({ state: 'detached' })
  await page.getByTestId('see-together').click()
  await page.getByRole('button', { name: 'Skip 2 selected' }).click()
  await expectFront(page, 'Seed 3')
  await page.getByTestId('see-together').click()
  await page.getByRole('button', { name: 'Accept all 3' }).click()
  await page.getByTestId('caught-up').waitFor()
  await expect.poll(planted).toEqual([3, 4, 5])
  await other.getByTestId('caught-up').waitFor()

  await undoOf(page, '2 skipped').click()
  await expectFront(page, 'Seed 1')
  await undoOf(page, '3 notes moved').click()
  await expect.poll(planted).toEqual([])
  await expectFront(other, 'Seed 1')
})

test('proposals that arrive later don’t move to the front or into an open checklist', async () => {
  const { planted, propose, openCards } = await openGarden(2)
  const page = await openCards()
  await expectFront(page, 'Seed 1')
  await propose(1)
  await page.getByText('3 left').waitFor()
  await expectFront(page, 'Seed 1')
  await page.getByTestId('see-together').click()
  await page.getByRole('button', { name: 'Accept all 3' }).waitFor()
  await propose(1)
  await page.getByText('4 left').waitFor()
  await page.getByRole('button', { name: 'Accept all 3' }).click()
  await expectFront(page, 'Seed 4')
  await expect.poll(planted).toEqual([1, 2, 3])
})

/** A library with several copies of the same note. */
async function openTwins(copies: number) {
  const { anna, openCards } = await openGarden(0)
  const content = 'The **plumber** comes on the first floor only before eight.'
  const twins = Array.from({ length: copies }, () => newId())
  await anna.push(...twins.map((id) => noteOp(id, { content, source: 'text' })))
  await anna.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'allowed' } })
  for (const id of twins) await anna.ask(paths.note.refreshRelated(id), { method: 'POST' })
  const left = () => twins.filter((id) => anna.rows.find(notes, id)?.deleted_at === null).length
  return { text: content.replaceAll('*', ''), left, openCards }
}

test('merges three copies of a note when all proposals are accepted together', async () => {
  const { left, openCards } = await openTwins(3)
  const page = await openCards()
  await page.getByTestId('see-together').click()
  await page.getByRole('button', { name: 'Accept all 3' }).click()
  await expect.poll(left).toBe(1)
  await page.getByText('3 pairs brought together').waitFor()
  await page.getByTestId('caught-up').waitFor()
  await page.getByText('Working…').waitFor({ state: 'detached' })
  // Only the first card was announced, and no error.
  const messages = await page.evaluate('recordedMessages')
  expect(messages).toEqual([expect.stringContaining('Both become one note')])
})

test('merges a note that was saved twice, and separates it again', async () => {
  const { text, left, openCards } = await openTwins(2)
  const page = await openCards()
  await page.getByText('See combined').click()
  const sheet = page.getByTestId('combined-note')
  await sheet.getByText('Both say the same').waitFor()
  await sheet.getByText(text).waitFor()
  await sheet.getByRole('button', { name: 'Merge' }).click()
  await expect.poll(left).toBe(1)
  await undoOf(page, '1 pair brought together').click()
  await expect.poll(left).toBe(2)
  await page.getByText('See combined').waitFor()
})

test('doesn’t show a proposal again if the person returns while their decision is being sent', async () => {
  const { openCards, planted } = await openGarden(2)
  const page = await openCards()
  const sent = Promise.withResolvers<void>()
  await page.route('**/apply', async (route) => {
    await sent.promise
    await route.continue()
  })
  await expectFront(page, 'Seed 1')
  await page.getByTestId('accept-card').click()
  await expectFront(page, 'Seed 2')
  await page.goBack()
  await page
    .getByTestId('home')
    .getByRole('button', { name: /Catch up/ })
    .click()
  await expectFront(page, 'Seed 2')
  await page.getByText('1 left').waitFor()
  sent.resolve()
  await expect.poll(planted).toEqual([1])
})

test('while offline, says that proposals may be missing and that decisions need a connection', async () => {
  const { openCards, planted } = await openGarden(2)
  const page = await openCards()
  await page.context().setOffline(true)
  await page.getByText('You’re offline. There may be more waiting than this.').waitFor()
  await page.getByText('This needs a connection.').waitFor()
  expect(await page.getByTestId('accept-card').isDisabled()).toBe(true)
  await page.getByTestId('see-together').click()
  const together = page.getByTestId('checklist')
  await together.getByText('This needs a connection.').waitFor()
  expect(await together.getByTestId('accept-chosen').isDisabled()).toBe(true)
  await page.keyboard.press('Escape')
  await together.waitFor({ state: 'detached' })
  await page.context().setOffline(false)
  await page.getByText('This needs a connection.').waitFor({ state: 'detached' })
  await page.getByTestId('accept-card').click()
  await expect.poll(planted).toEqual([1])
})

test('removes the proposal for a note that was deleted on another device', async () => {
  const { anna, openCards } = await openGarden(2)
  const page = await openCards()
  const [note] = anna.rows.where(notes, Sql`"content" = 'Seed 1'`)
  await anna.push({ entity: 'item', entityId: note?.id ?? '', op: 'delete' })
  await expectFront(page, 'Seed 2')
  await page.getByText('1 left').waitFor()
})

test('fits the cards and their buttons on the smallest phone with large text', async () => {
  const { openCards } = await openGarden(3)
  const page = await openCards()
  await page.setViewportSize({ width: 320, height: 568 })
  await page.addStyleTag({ content: 'html { font-size: 24px }' })
  for (const id of ['skip-card', 'accept-card', 'see-together', 'front-card']) {
    const part = page.getByTestId(id)
    await part.scrollIntoViewIfNeeded()
    const reach = async () => {
      const { x, width } = await boxAtRest(part)
      return [x >= 0, x + width <= 320]
    }
    // Poll, because some elements measure themselves first and then change their layout.
    await expect.poll(reach, { message: id }).toEqual([true, true])
  }
})
