import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { openTestAccount } from '../../server/operations/testAccount'
import { openSharer } from '../../server/sharing/testSharers'
import { librarian_acts } from '../../server/storage/serverTables'
import { startTestServer, type TestServer } from '../../server/testServer'
import { expectMessage, keepUndoVisible } from './appMessages'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'
import { visit } from './visit'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ appFolder: TEST_BUILD.folder })
})
afterAll(() => server.stop())
afterAll(stopFreePhones)

/** Opens the sheet of a new fendle "Soil". Two notes about soil are on the fendle "Garden". */
async function openSoil() {
  const anna = await openTestAccount(server)
  await anna.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'allowed' } })
  const garden = await anna.fendle('Garden')
  const soil = await anna.fendle('Soil')
  const report = await anna.note('Soil report from the municipality', garden)
  const bags = await anna.note('Eleven bags of soil', garden)
  await anna.note('Cut back the roses', garden)
  const person = server.context.people.ownerOf(anna.userId)
  if (!person) throw new Error('The library has no owner.')
  const page = await openHomeOf(oneTimeAddress(server, person.id))
  await visit(page, `/fendle/${soil}`)
  const openSheet = async () => {
    await page.getByTestId('fendle-menu').tap()
    await page.getByText('Edit fendle').tap()
  }
  await openSheet()
  return {
    page,
    openSheet,
    find: () => page.getByTestId('fendle-fill').tap(),
    async share() {
      const elias = await openSharer(server, 'elias')
      const body = { email: elias.email, role: 'reader' }
      await anna.ask(paths.sharing.shares('fendle', soil), { method: 'POST', body })
      await elias.answer()
    },
    countWaiting: () => anna.rows.where(librarian_acts, Sql`"status" = 'proposed'`).length,
    filed: () => [report, bags].map((id) => anna.fendleNamesOf(id).join()),
  }
}

test('finds notes for a new fendle, and keeps the chosen ones on their old fendle too', async () => {
  const { page, openSheet, find, filed, countWaiting } = await openSoil()
  await page.setViewportSize({ width: 320, height: 568 })
  await page.addStyleTag({ content: 'html { font-size: 24px }' })
  await find()
  const review = page.getByRole('dialog', { name: 'Found for Soil' })
  const note = (name: RegExp) => review.getByRole('checkbox', { name })
  await note(/Eleven bags/).tap()
  await keepUndoVisible(page)
  await review.getByRole('button', { name: 'Apply 1 selected' }).tap()
  await expectMessage(page, 'Change applied')
  expect(filed()).toEqual(['Garden,Soil', 'Garden'])
  // Otherwise Catch up would ask about the deselected note again.
  await expect.poll(countWaiting).toBe(0)
  await page.getByRole('button', { name: 'Undo' }).tap()
  await expect.poll(filed).toEqual(['Garden', 'Garden'])

  await openSheet()
  await find()
  await review.getByRole('button', { name: 'Skip all' }).tap()
  await expectMessage(page, '2 skipped')
})

test('says that finding notes needs a connection, and keeps the found notes if adding them fails offline', async () => {
  const { page, openSheet, find, filed } = await openSoil()
  await page.context().setOffline(true)
  await find()
  await page.getByText('This needs a connection').waitFor()
  await page.context().setOffline(false)
  // Close the sheet first, because a quick second tap on the same row would count as a double tap.
  await page.getByRole('button', { name: 'Done' }).tap()
  await openSheet()
  await find()
  const review = page.getByRole('dialog', { name: 'Found for Soil' })
  await review.getByRole('button', { name: 'Apply 2' }).waitFor()
  await page.context().setOffline(true)
  await review.getByRole('button', { name: 'Apply 2' }).tap()
  await review.getByText('Couldn’t apply').waitFor()
  await page.context().setOffline(false)
  await review.getByRole('button', { name: 'Apply 2' }).tap()
  await expect.poll(filed).toEqual(['Garden,Soil', 'Garden,Soil'])
})

test('says who will see the notes before adding them to a shared fendle', async () => {
  const { page, find, filed, share } = await openSoil()
  await find()
  const review = page.getByRole('dialog', { name: 'Found for Soil' })
  await share()
  const question = page.getByRole('alertdialog', { name: 'Show this to others?' })
  const answer = async (label: string) => {
    await review.getByRole('button', { name: 'Apply 2' }).tap()
    await question.getByText(/^elias\S* will see 2 notes\.$/).waitFor()
    await question.getByRole('button', { name: label }).tap()
  }
  await answer('Cancel')
  await review.getByText('Nothing was changed').waitFor()
  expect(filed()).toEqual(['Garden', 'Garden'])
  await answer('Apply')
  await expect.poll(filed).toEqual(['Garden,Soil', 'Garden,Soil'])
})
