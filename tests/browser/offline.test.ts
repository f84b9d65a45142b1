import { createServer } from 'node:http'
import { idFrom } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { openTestAccount } from '../../server/operations/testAccount'
import { startTestServer } from '../../server/testServer'
import { openHttpsProxy } from './httpsProxy'
import { noteTextOf } from './noteEditor'
import { oneTimeAddress } from './oneTimeAddress'
import { openApp } from './openApp'
import { makeNote } from './openDevice'
import { button, requestAccount, signUp } from './signUp'

test('opens a note while the server is down and its new version has only half arrived', async () => {
  // With the sample library, the app shows the sign-up code.
  const server = await startTestServer({ appFolder: TEST_BUILD.folder, sample: true })
  const { page } = await openApp('/', { baseURL: server.url, serviceWorkers: 'allow' })
  await signUp(page, 'ben@example.test')
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.goto('/dev/writes')
  await makeNote(page, 'Oat milk')
  const fetchPdfData = () =>
    page.evaluate(async () => (await fetch('/@pdf/cmaps/UniJIS-UTF16-H.bcmap')).status)
  expect(await fetchPdfData()).toBe(200)

  const { port } = new URL(server.url)
  await server.stop()
  const newPage = '<!doctype html><script src="/new-build.js"></script>'
  const gateway = createServer(({ url }, answer) =>
    url === '/' ? answer.end(newPage) : answer.writeHead(502).end(),
  ).listen(Number(port))
  onTestFinished(() => void gateway.close())
  await page.goto('/')
  expect(await page.evaluate(() => navigator.onLine)).toBe(true)
  await page.getByText('Oat milk').first().tap()
  await noteTextOf(page).getByText('Oat milk').waitFor()
  // Rarely needed files are stored when they are first used.
  expect(await fetchPdfData()).toBe(200)
})

test('downloads the library, and notes added later, through an HTTPS proxy', async () => {
  const proxy = await openHttpsProxy()
  onTestFinished(proxy.close)
  const appFolder = TEST_BUILD.folder
  const server = await startTestServer({ appFolder, publicUrl: proxy.url })
  onTestFinished(server.stop)
  proxy.forwardTo(server.url)
  const anna = await openTestAccount(server, 'anna')
  await anna.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'declined' } })
  await anna.note('Oat milk')

  const personId = server.context.people.ownerOf(anna.userId)?.id ?? idFrom('')
  const signIn = new URL(oneTimeAddress(server, personId))
  const options = { baseURL: proxy.url, ignoreHTTPSErrors: true }
  const { page } = await openApp(signIn.pathname + signIn.search, options)
  await page.getByText('Oat milk').first().waitFor()
  await anna.note('Rye bread')
  await page.getByText('Rye bread').first().waitFor()
})

test('loads the database engine after signing in, if an earlier attempt failed', async () => {
  const { page } = await openApp('/favicon.ico') // This page doesn't load a database engine.
  await page.route('**/@powersync/worker.js', (route) => route.abort(), { times: 1 })
  await Promise.all([page.waitForEvent('requestfailed'), page.goto('/')])
  await signUp(page, 'fritz@example.test')
  await page.getByTestId('home').waitFor()
})

test('can be opened again if the connection dies while the database engine is downloading', async () => {
  const { page } = await openApp('/favicon.ico')
  await page.clock.install()
  await page.route('**/*.wasm', () => {}, { times: 1 }) // Never answers.
  await page.goto('/')
  await Promise.all([page.waitForRequest('**/*.wasm'), requestAccount(page, 'gerda@example.test')])
  await page.clock.fastForward('02:00')
  await page.getByText('Part of Fendles did not load.').waitFor()
  await button(page, 'Try again').click()
  await button(page, 'Keep AI processing off').waitFor()
})

test('starts by itself if the connection breaks while the app’s code is downloading', async () => {
  const { page } = await openApp('/favicon.ico')
  await page.route('**/entry-*.js', (route) => route.abort(), { times: 1 })
  await Promise.all([page.waitForEvent('requestfailed'), page.goto('/')])
  await page.getByRole('button', { name: 'Continue with email' }).waitFor()
})
