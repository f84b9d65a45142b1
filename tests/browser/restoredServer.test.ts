import { cpSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { accountRows } from '../../server/storage/accountRows'
import { startTestServer } from '../../server/testServer'
import { openApp } from './openApp'
import { makeNote, noteOf } from './openDevice'
import { button, isHomeAddress, requestAccount, signUp } from './signUp'

test('if the server has lost an account, creating it again on a device brings the library back', async () => {
  const server = await startTestServer({ appFolder: TEST_BUILD.folder, sample: true })
  onTestFinished(() => server.stop())
  const notesOnServer = () => {
    const account = server.context.people.byEmail('dora@example.test')?.userId
    return account && accountRows(server.context.db, account).where(notes, Sql`true`).length
  }
  const { page } = await openApp(server.url)
  await signUp(page, 'dora@example.test')
  await page.goto(`${server.url}/dev/writes`)
  await makeNote(page, 'Rye bread')
  await expect.poll(notesOnServer).toBe(1)
  await server.restart(() => {
    for (const end of ['', '-wal', '-shm']) {
      rmSync(join(server.folder, `server.db${end}`), { force: true })
    }
  })

  await page.reload()
  await page.getByText('The server did not accept this sign-in.').waitFor()
  await button(page, 'Sign out').click()
  await requestAccount(page, 'dora@example.test')
  await button(page, 'Bring it along').click()
  const message = page.getByTestId('app-message')
  await message.waitFor()
  await button(page, 'Keep AI processing off').click()
  // If the message had covered the button, the click would have waited until it was gone.
  expect(await message.isVisible()).toBe(true)
  await page.waitForURL(isHomeAddress)
  await expect.poll(notesOnServer).toBe(1)
  await page.goto(`${server.url}/dev/writes`)
  await noteOf(page, 'Rye bread').waitFor()
})

test('“Clear cache and sign out” first gives back what a restored server has lost', async () => {
  const server = await startTestServer({ appFolder: TEST_BUILD.folder, sample: true })
  const backup = `${server.folder}-backup`
  onTestFinished(async () => {
    await server.stop()
    rmSync(backup, { recursive: true, force: true })
  })
  const notesOnServer = () => server.count(notes, Sql`content = 'Rye bread'`)
  const { page } = await openApp(server.url)
  await signUp(page, 'edith@example.test')
  await server.restart(() => cpSync(server.folder, backup, { recursive: true }))
  await page.goto(`${server.url}/dev/writes`)
  await makeNote(page, 'Rye bread')
  await expect.poll(notesOnServer).toBe(1)
  await page.goto(`${server.url}/settings`)
  await button(page, 'Sign out').click()

  // The app notices the restart only when it tries again, a few seconds after a failure.
  await page.route(`**${paths.sync.token}`, (route) => route.abort())
  const failure = page.waitForEvent('requestfailed', (request) =>
    request.url().endsWith(paths.sync.token),
  )
  await server.restart(() => {
    rmSync(server.folder, { recursive: true })
    cpSync(backup, server.folder, { recursive: true })
  })
  await failure
  await page.unrouteAll()
  await button(page, 'Clear cache and sign out').click()
  await button(page, 'Continue with email').waitFor()
  expect(notesOnServer()).toBe(1)
})
