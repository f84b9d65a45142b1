import { createServer } from 'node:http'
import { expect, onTestFinished, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { startTestServer } from '../../server/testServer'
import { noteTextOf } from './noteEditor'
import { openApp } from './openApp'
import { makeNote } from './openDevice'
import { signUp } from './signUp'

test('a note opens while the server is down and the network is not', async () => {
  const server = await startTestServer({ appFolder: TEST_BUILD.folder })
  const { page } = await openApp('/', { baseURL: server.url, serviceWorkers: 'allow' })
  await signUp(page, 'ben@example.test')
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.goto('/dev/writes')
  await makeNote(page, 'Oat milk')

  const { port } = new URL(server.url)
  await server.stop()
  const gateway = createServer((_, answer) => answer.writeHead(502).end()).listen(Number(port))
  onTestFinished(() => void gateway.close())
  await page.goto('/')
  expect(await page.evaluate(() => navigator.onLine)).toBe(true)
  await page.getByText('Oat milk').first().tap()
  await noteTextOf(page).getByText('Oat milk').waitFor()
})

test('a database engine that did not load before the sign-in has loaded by then', async () => {
  const { page } = await openApp('/favicon.ico') // It loads none.
  await page.route('**/@powersync/worker.js', (route) => route.abort(), { times: 1 })
  await Promise.all([page.waitForEvent('requestfailed'), page.goto('/')])
  await signUp(page, 'fritz@example.test')
  await page.getByTestId('home').waitFor()
})
