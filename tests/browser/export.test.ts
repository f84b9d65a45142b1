import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { unzip } from '../../server/notes/actions/testUnzip'
import { makeNote, useDevices } from './openDevice'
import { visit } from './visit'

const { openWritesPage, openHome, saveNote } = useDevices()

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const alert = (page: Page) => page.getByRole('alertdialog')
const exportPath = `**${paths.me.export}?*`

async function downloadBy(page: Page, name: string): Promise<Record<string, string>> {
  const downloading = page.waitForEvent('download')
  await button(page, name).tap()
  const download = await downloading
  expect(download.suggestedFilename()).toMatch(/^Fendles \d{4}-\d\d-\d\d (Markdown|JSON)\.zip$/)
  return unzip(await readFile(await download.path()))
}

test('saves the library as files, and shares the archive again after a restart', async () => {
  await saveNote('ada', 'Oat milk')
  const page = await openHome('ada')
  await visit(page, '/settings')
  await page.getByRole('button', { name: /^Export everything/ }).tap()
  const files = await downloadBy(page, 'Export as markdown')
  expect(files['Notes/Oat milk.md']).toContain('\nOat milk\n')
  await page.getByText('saved — share it any time').waitFor()

  await page.getByRole('radio', { name: /^JSON/ }).tap()
  const { 'library.json': library = '{}' } = await downloadBy(page, 'Export as JSON')
  expect(JSON.parse(library).notes).toMatchObject([{ text: 'Oat milk' }])
  await page.getByText('saved — share it any time').waitFor()

  await page.reload()
  expect(Object.keys(await downloadBy(page, 'Share'))).toEqual(['library.json'])

  await page.context().setOffline(true)
  await expect.poll(() => button(page, 'Export as markdown').isDisabled()).toBe(true)
  expect(await page.getByRole('radio', { name: /^JSON/ }).isDisabled()).toBe(false)
  expect(Object.keys(await downloadBy(page, 'Share'))).toEqual(['library.json'])
})

test('says what will be missing before exporting, and retries a failed export', async () => {
  const page = await openWritesPage('bea')
  await page.route(`**${paths.sync.push}`, (request) => request.abort())
  await makeNote(page, 'Only here')
  await page.setViewportSize({ width: 320, height: 640 })
  await visit(page, '/settings/export')
  await button(page, 'Export as markdown').tap()
  await alert(page).getByText('Export without 1 change?').waitFor()
  await alert(page).getByRole('button', { name: 'Cancel' }).tap()
  await expect.poll(() => button(page, 'Export as markdown').isEnabled()).toBe(true)

  // Reload first, because a tap directly after the dialog would count as a double tap.
  await page.reload()
  await page.route(exportPath, (request) => request.fulfill({ status: 503, body: '' }))
  await button(page, 'Export as markdown').tap()
  await alert(page).getByRole('button', { name: 'Export anyway' }).tap()
  await page.getByText('Couldn’t export your library').waitFor()
  await page.unrouteAll()
  // The note can be sent now, so it isn't missing from the export.
  const files = await downloadBy(page, 'Try again')
  expect(files['Notes/Only here.md']).toContain('\nOnly here\n')
})

test('leaves no files on the device when somebody signs out during an export', async () => {
  const endless = createServer((_request, answer) => {
    answer.writeHead(200).write('PK')
  })
  await once(endless.listen(0), 'listening')
  const { port } = endless.address() as AddressInfo
  const page = await openHome('cleo')
  await page.route(exportPath, (route) => route.continue({ url: `http://localhost:${port}/` }))
  await visit(page, '/settings/export')
  await button(page, 'Export as markdown').tap()
  await page.getByText(/^Building your export — .* so far$/).waitFor()
  await button(page, 'Back').tap()
  await button(page, 'Sign out').tap()
  await alert(page).getByRole('button', { name: 'Clear cache and sign out' }).tap()
  await button(page, 'Continue with email').waitFor()
  const left = () =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory()
      const files = await root.getDirectoryHandle('files')
      return Array.fromAsync(files.keys())
    })
  await expect.poll(left).toEqual([])
  endless.closeAllConnections()
  endless.close()
})
