import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pairingCodeSchema, type UploadedNote } from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome } = useDevices()

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-import-'))
  await mkdir(join(folder, 'Kitchen'))
  await writeFile(join(folder, 'Kitchen', 'Rhubarb.md'), '# Rhubarb\n\nCut it in May.')
  await writeFile(join(folder, 'Bicycle.txt'), 'The bicycle needs a new chain.')
  await mkdir(join(folder, '202110091830'))
  await writeFile(join(folder, '202110091830', 'README.md'), '# Fjord\n\nGo by boat.')
  await mkdir(join(folder, 'logseq/bak'), { recursive: true })
  await writeFile(join(folder, 'logseq/bak', 'Fjord.md'), 'An old version')
})
afterAll(() => rm(folder, { recursive: true }))

async function showCode(page: Page): Promise<string> {
  await visit(page, '/settings/import')
  await button(page, 'Show a code').tap()
  return String(await page.getByTestId('import-code').textContent())
}

async function send(page: Page, code: string, text: string): Promise<void> {
  const data = { code, notes: [{ text }] }
  expect((await page.request.post(paths.imports.upload, { data })).ok()).toBe(true)
}

test('imports a folder sent from another window, and skips its notes when it is sent again', async () => {
  const page = await openHome('ada')
  const sendFolder = async () => {
    await showCode(page)
    const opening = page.context().waitForEvent('page')
    await page.getByRole('button', { name: paths.imports.sendPage }).tap()
    // The link fills in the code.
    const sender = await opening
    await sender.getByLabel('Choose a folder').setInputFiles(folder)
    await sender.getByRole('button', { name: 'Send' }).tap()
  }
  await sendFolder()
  await page.getByText('3 notes ready to import').waitFor()
  await button(page, 'Import 3 notes').tap()
  await page.getByText('3 notes imported').waitFor()
  await button(page, 'Go to Home').tap()
  await page.getByText('Rhubarb').first().waitFor()
  await page.getByText('Kitchen').first().waitFor()
  await page.getByText('Fjord').first().waitFor()
  // The folder of a single note doesn't become a fendle.
  expect(await page.getByText('202110091830').count()).toBe(0)

  await sendFolder()
  await page.getByText('0 notes ready to import · 3 duplicates skipped').waitFor()
})

/** Returns what the page sends for these files, without sending it. */
async function notesSentFor(page: Page, files: Record<string, Buffer>): Promise<UploadedNote[]> {
  const sender = await page.context().newPage()
  const sent = new Promise<UploadedNote[]>((resolve) => {
    void sender.route(`**${paths.imports.upload}`, async (route) => {
      const { notes } = route.request().postDataJSON()
      if (notes) resolve(notes)
      await route.fulfill({ json: {} })
    })
  })
  await sender.goto(paths.imports.sendPage)
  await sender.getByLabel('Code').fill('ABCD')
  await sender
    .getByLabel('Choose files')
    .setInputFiles(
      Object.entries(files).map(([name, buffer]) => ({ name, mimeType: 'text/plain', buffer })),
    )
  await sender.getByRole('button', { name: 'Send' }).tap()
  return sent
}

test('reads text files in old encodings, whatever the browser’s language is', async () => {
  const sent = await notesSentFor(await openHome('emi'), {
    '1.txt': Buffer.from('8b9e937382d68d7382ab82bd82a2', 'hex'),
    '2.txt': Buffer.from('b4d9b9e6c0cc20c1c1b4d9', 'hex'),
    '3.txt': Buffer.from('ced2b5c4c5f3d3d1', 'hex'),
    '4.txt': Buffer.from('cff0e8e2e5f2', 'hex'),
    '5.txt': Buffer.from('4bfc636865', 'hex'),
    '6.txt': Buffer.from('a1416469f37321', 'hex'),
  })
  expect(sent.map(({ text }) => text)).toEqual([
    '京都へ行きたい',
    '다방이 좋다',
    '我的朋友',
    'Привет',
    'Küche',
    '¡Adiós!',
  ])
})

test('names notes by their headings if their file names were shortened', async () => {
  const page = await openHome('finn')
  const titlesFor = async (files: Record<string, Buffer>) =>
    (await notesSentFor(page, files)).map(({ title }) => title)
  expect(
    await titlesFor({
      'Reading Li 68277.md': Buffer.from('# Reading List'),
      'Sun b04cd.md': Buffer.from('# Sun'),
    }),
  ).toEqual(['Reading List', 'Sun'])
  expect(await titlesFor({ 'Bill 10234.md': Buffer.from('# Bill') })).toEqual(['Bill 10234'])
})

test('sent notes can be reviewed and imported on any of the person’s devices', async () => {
  const page = await openHome('bea')
  await send(page, await showCode(page), 'Mend the gate')
  await page.getByText('1 note ready to import').waitFor()
  const other = await openHome('bea')
  await send(other, await showCode(other), 'Oil the hinge')
  await other.getByText('1 note ready to import').waitFor()
  await visit(other, '/settings')
  await other.getByText('2 notes to look over').tap()
  await other.getByText('Waiting to be looked over').last().tap()
  await other.getByText('Mend the gate').waitFor()

  await page.route(`**${paths.imports.commit('*')}`, (route) => route.abort())
  await button(page, 'Import 1 note').tap()
  await page.getByText('Check your connection and try again.').waitFor()
  await page.unrouteAll()
  // The other device doesn't hear of the import at first, so it still offers the button.
  await other.route(`**${paths.imports.batch('*')}`, (route) => route.abort())
  await button(page, 'Import 1 note').tap()
  await page.getByText('1 note imported').waitFor()
  await button(other, 'Import 1 note').tap()
  await other.unrouteAll()
  await other.getByText('1 note imported').waitFor()
})

test('finds sent notes on a phone whose clock is ahead', async () => {
  const page = await openHome('cleo')
  await page.addInitScript(() => {
    const now = Date.now
    Date.now = () => now() + 10 * 60_000
  })
  const code = await showCode(page)
  await page.getByText(/Runs out in (10|9):/).waitFor()
  await send(page, code, 'Mend the gate')
  await page.getByText('1 note ready to import').waitFor()
})

test('gets a code on the second try, which works even if the phone thinks it expired', async () => {
  const page = await openHome('dora')
  await page.route(`**${paths.imports.pairingCodes}`, (route) => route.abort())
  await visit(page, '/settings/import/code')
  await page.getByText('Check your connection and try again.').waitFor()
  await page.unrouteAll()
  await page.route(`**${paths.imports.pairingCodes}`, async (route) => {
    const response = await route.fetch()
    const code = pairingCodeSchema.parse(await response.json())
    const expiresAt = new Date(Date.parse(code.issuedAt) + 2000).toISOString()
    await route.fulfill({ response, json: { ...code, expiresAt } })
  })
  await button(page, 'Try again').tap()
  const code = String(await page.getByTestId('import-code').textContent())
  await page.getByText('This code has run out').waitFor()
  await send(page, code, 'Mend the gate')
  await page.getByText('1 note ready to import').waitFor()
})
