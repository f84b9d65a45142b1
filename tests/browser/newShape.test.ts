import { newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { openTestAccount } from '../../server/operations/testAccount'
import { startTestServer, type TestServer } from '../../server/testServer'
import { expectMessage } from './appMessages'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'
import { visit } from './visit'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ appFolder: TEST_BUILD.folder })
})
afterAll(() => server.stop())
afterAll(stopFreePhones)

/** The plan moves two notes from "Shed" to a new fendle "Plants". A third note doesn't fit anywhere. */
async function openPlan() {
  const anna = await openTestAccount(server)
  await anna.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'declined' } })
  const shed = await anna.fendle('Shed')
  const beans = await anna.note('Beans climb the fence', shed)
  const soil = await anna.note('Soil for the raised bed', shed)
  const odd = await anna.note('A key without a lock', shed)
  const account = anna.userId
  const id = await server.context.librarian.proposeActs({
    account,
    source: 'rebuild',
    title: '',
    acts: [
      {
        opType: 'file_cluster',
        payload: {
          fendleKey: newId(),
          name: 'Plants',
          description: null,
          itemIds: [beans, soil],
          unfileFromOthers: true,
        },
      },
      { opType: 'unfile_items', payload: { itemIds: [odd] } },
    ],
  })
  const person = server.context.people.ownerOf(account)
  if (!person || !id) throw new Error('There should be an account with a proposed shape.')
  return {
    id,
    filed: () => [beans, soil, odd].map((note) => anna.fendleNamesOf(note).join()),
    fendleNames: () => anna.rows.where(fendles, Sql`"deleted_at" IS NULL`).map(({ name }) => name),
    address: () => oneTimeAddress(server, person.id),
  }
}

async function openShape({ id, address }: Awaited<ReturnType<typeof openPlan>>): Promise<Page> {
  const page = await openHomeOf(address())
  await visit(page, `/new-shape/${id}`)
  return page
}

test('applies a plan for new fendles, shows the result after a reload, and undoes it', async () => {
  const plan = await openPlan()
  const page = await openShape(plan)
  await page.setViewportSize({ width: 320, height: 568 })
  await page.addStyleTag({ content: 'html { font-size: 24px }' })
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  await page.getByRole('button', { name: /^Plants/ }).tap()
  await page.getByRole('button', { name: 'Open note: Beans climb the fence' }).waitFor()
  const takeOff = page.getByRole('switch', { name: /^Take the notes that fit nowhere/ })
  expect(await takeOff.getAttribute('aria-checked')).toBe('false')
  await takeOff.tap()
  await page.getByText('It leaves the fendles it is on now.').waitFor()

  await press('Use these fendles')
  await expect.poll(plan.filed).toEqual(['Plants', 'Plants', ''])
  await page.reload()
  await page.getByRole('heading', { name: 'Your notes have new fendles' }).waitFor()
  await press('Put everything back')
  await press('Put back')
  await expectMessage(page, 'Your notes are on the fendles they were on before.')
  expect(plan.filed()).toEqual(['Shed', 'Shed', 'Shed'])
  expect(plan.fendleNames()).not.toContain('Plants')
})

test('notes that fit nowhere in the plan stay on their fendles by default', async () => {
  const plan = await openPlan()
  const page = await openShape(plan)
  await page.getByTestId('plan-use').tap()
  await expect.poll(plan.filed).toEqual(['Plants', 'Plants', 'Shed'])
  await page.getByRole('heading', { name: 'Your notes have new fendles' }).waitFor()
})

test('keeps a plan that couldn’t be applied while offline, and says why', async () => {
  const plan = await openPlan()
  const page = await openShape(plan)
  await page.getByTestId('plan-use').waitFor()
  await page.context().setOffline(true)
  // With this switch off, the app would first ask the server to decline a part of the plan. That
  // request would fail, and the app would never send the one that applies the plan.
  await page.getByRole('switch', { name: /^Take the notes that fit nowhere/ }).tap()
  await page.getByTestId('plan-use').tap()
  await expectMessage(page, 'Couldn’t reach the server')
  expect(plan.filed()).toEqual(['Shed', 'Shed', 'Shed'])
  await page.context().setOffline(false)
  await page.getByTestId('plan-use').tap()
  await expect.poll(plan.filed).toEqual(['Plants', 'Plants', ''])
})

test('dismisses a plan, and restores it with “Undo”', async () => {
  const plan = await openPlan()
  const page = await openShape(plan)
  await page.getByRole('button', { name: 'Set aside' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Set aside' }).tap()
  await page.getByTestId('home').waitFor()
  await page.getByRole('button', { name: 'Undo' }).tap()
  await visit(page, `/new-shape/${plan.id}`)
  await page.getByTestId('plan-use').waitFor()
})

test('setting a plan aside on a slow network doesn’t close the page opened since', async () => {
  const page = await openShape(await openPlan())
  const answer = Promise.withResolvers<void>()
  await page.route('**/dismiss', async (route) => {
    await answer.promise
    await route.continue()
  })
  await page.getByRole('button', { name: 'Set aside' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Set aside' }).tap()
  await visit(page, '/settings')
  answer.resolve()
  await expectMessage(page, 'Plan set aside')
  expect(new URL(page.url()).pathname).toBe('/settings')
})
