import type { Page } from 'playwright-core'
import { beforeEach, expect, test, vi } from 'vitest'
import { openApp } from './openApp'
import { makeNote, noteOf, useDevices } from './openDevice'
import { stopFreePhones } from './sharePhones'

const { openWritesPage, signInAddress } = useDevices()
// These tests look at the files on a phone, so each needs a phone that no other test has used.
beforeEach(stopFreePhones)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

const libraryFiles = (page: Page) =>
  page.evaluate(async () => {
    const folder = await navigator.storage.getDirectory()
    return (await Array.fromAsync(folder.keys())).filter((name) => name.endsWith('.db'))
  })

test('opens the library in only one window at a time, and lets either window take over', async () => {
  const first = await openWritesPage('anna')
  await makeNote(first, 'Milk')
  const second = await first.context().newPage()
  await second.goto(first.url())
  await button(second, 'Use it here').click()
  await noteOf(second, 'Milk').waitFor()
  await makeNote(second, 'Bread')
  await button(first, 'Use it here').click()
  await noteOf(first, 'Bread').waitFor()
  await button(second, 'Use it here').waitFor()
})

test('says on a new device that the server can’t be reached', async () => {
  const { page } = await openApp('/favicon.ico')
  const stream = '**/sync/stream*'
  await page.route(stream, (route) => route.abort())
  const address = await signInAddress('greta')
  await page.goto(address)
  await page.getByTestId('home').waitFor()
  for (const path of ['/fendles', '/tasks', '/notes']) {
    await page.goto(new URL(path, address).href)
    await page.getByTestId('still-to-come').getByText('Couldn’t reach the server').waitFor()
  }
  await page.unroute(stream)
  await button(page, 'Try again').click()
  await page.getByText('Nothing saved yet').waitFor()
})

test('downloads a damaged library again', async () => {
  const page = await openWritesPage('berta')
  await makeNote(page, 'Milk')
  const other = await openWritesPage('berta')
  await noteOf(other, 'Milk').waitFor()

  const address = page.url()
  await page.goto('/favicon.ico') // This page doesn't open the library.
  const damageLibrary = () =>
    page.evaluate(async () => {
      const folder = await navigator.storage.getDirectory()
      for (const name of await Array.fromAsync(folder.keys())) {
        if (!name.endsWith('.db')) continue
        const file = await (await folder.getFileHandle(name)).createWritable()
        await file.write('no database '.repeat(1000))
        await file.close()
      }
    })
  // Retries, because the previous page keeps the file open until its worker has ended.
  await vi.waitFor(damageLibrary, { timeout: 60_000 })
  await page.goto(address)
  await button(page, 'Try again').click()
  await button(page, 'Download again').click()
  await noteOf(page, 'Milk').waitFor()
  // The damaged file is kept, because it couldn't be read completely.
  expect(await libraryFiles(page)).toHaveLength(2)
})

test('after an app update, sends the notes that the previous version hadn’t sent, but only once', async () => {
  const page = await openWritesPage('greta')
  await makeNote(page, 'Milk')
  const other = await openWritesPage('greta')
  await noteOf(other, 'Milk').waitFor()
  const address = page.url()
  const earlier = await page.context().newPage()
  await earlier.goto('/favicon.ico') // This page doesn't open the library.
  await page.context().setOffline(true)
  await makeNote(page, 'Bread')
  await page.close()
  const renameToEarlierVersion = () =>
    earlier.evaluate(async () => {
      const folder = await navigator.storage.getDirectory()
      for (const name of await Array.fromAsync(folder.keys())) {
        if (!name.startsWith('fendles-library-')) continue
        const file = await folder.getFileHandle(name)
        await file.move(name.replace(/-v\d+-/, '-v1-'))
      }
    })
  await vi.waitFor(renameToEarlierVersion, { timeout: 60_000 })
  const [older] = await libraryFiles(earlier)
  // Locks the file, as if the earlier version were still open in this window.
  await earlier.evaluate((name) => {
    void navigator.locks.request(`fendles-file:${name}`, () => new Promise(() => {}))
  }, older)
  await earlier.context().setOffline(false)

  const updated = await earlier.context().newPage()
  await updated.goto(address)
  await noteOf(updated, 'Milk').waitFor()
  expect(await noteOf(updated, 'Bread').count()).toBe(0)
  expect(await libraryFiles(updated)).toContain(older)
  await earlier.close()
  await updated.reload()
  await noteOf(updated, 'Bread').waitFor()
  await expect.poll(() => libraryFiles(updated)).toHaveLength(1)

  // Notes are sent in order, so a second copy of “Bread” would arrive before “Eggs”.
  await makeNote(updated, 'Eggs')
  await noteOf(other, 'Eggs').waitFor()
  expect(await noteOf(other, 'Bread').count()).toBe(1)
})

test('offers to try again if the sync engine couldn’t be loaded', async () => {
  const page = await openWritesPage('frida')
  const engine = '**/@powersync/worker.js'
  await page.route(engine, (route) => route.abort())
  await page.reload()
  await button(page, 'Try again').waitFor()
  await page.unroute(engine)
  await button(page, 'Try again').click()
  await page.getByLabel('Words').waitFor()
})

test('deletes the previous person’s library from the device when somebody else signs in', async () => {
  const page = await openWritesPage('clara')
  const [clarasFile] = await libraryFiles(page)
  await page.goto(await signInAddress('dora'))
  await button(page, 'Switch').click()
  await page.waitForURL((url) => url.pathname === '/')
  await page.goto('/dev/writes')
  await page.getByLabel('Words').waitFor()
  const files = await libraryFiles(page)
  expect(files).toHaveLength(1)
  expect(files).not.toContain(clarasFile)
})

test('says that the browser refuses to store files', async () => {
  const page = await openWritesPage('erna')
  await page.addInitScript(() => {
    navigator.storage.getDirectory = () => Promise.reject(new DOMException('no', 'SecurityError'))
  })
  await page.reload()
  await page.getByText('lets this page keep nothing').waitFor()
})
