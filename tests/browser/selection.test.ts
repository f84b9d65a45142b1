import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { makeSampleLibrary } from '../../server/sample/sampleLibrary'
import { startTestServer, type TestServer } from '../../server/testServer'
import { useApp } from './openApp'

// On a busy machine each page takes half a minute to load.
vi.setConfig({ testTimeout: 240_000, hookTimeout: 120_000 })

const openApp = useApp()
let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ appFolder: TEST_BUILD.folder })
})
afterAll(() => server.stop())

test('notes are picked in a list, filed and deleted together, and come back', async () => {
  const { id: personId } = await makeSampleLibrary(server)
  const ticket = server.context.tickets.make({ personId, lifeMs: 60_000 })
  const address = `${server.url}/dev-sign-in?ticket=${ticket}`
  const { page } = await openApp(address, { baseURL: server.url })
  // The library has to be downloaded first.
  page.setDefaultTimeout(120_000)
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await page.goto('/notes')

  const list = page.getByTestId('all-notes')
  const rows = list.getByTestId(/^note-row-/)
  const pickThree = async () => {
    await page.getByRole('button', { name: 'More list actions' }).tap()
    await page.getByText('Select items').tap()
    for (const index of [0, 1, 2]) await list.getByRole('checkbox').nth(index).tap()
    await page.getByText('3 SELECTED').waitFor()
  }
  const undo = page.getByText('Undo', { exact: true })
  await rows.first().waitFor()
  const first = await rows.first().getAttribute('data-testid')

  await pickThree()
  await page.getByRole('button', { name: 'Delete notes' }).tap()
  await page.getByRole('button', { name: 'Delete', exact: true }).tap()
  await page.getByText('Deleted 3').waitFor()
  await expect.poll(() => page.getByTestId(first ?? '').count()).toBe(0)
  await undo.tap()
  await page.getByTestId(first ?? '').waitFor()

  await pickThree()
  await page.getByRole('button', { name: 'Add to fendle' }).tap()
  await page.getByRole('checkbox', { name: /^Travel/ }).tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await page.getByText(/^Filed 3 to Travel/).waitFor()
  await undo.tap()
  await page.getByText('Restored 3').waitFor()
})
