import { idFrom } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { ensureSampleLibrary } from '../../server/sample/sampleLibrary'
import { startTestServer } from '../../server/testServer'
import { expectMessage } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { noteTextOf } from './noteEditor'
import { oneTimeAddress } from './oneTimeAddress'
import { openApp } from './openApp'
import { makeNote, noteOf } from './openDevice'
import {
  button,
  field,
  isHomeAddress,
  link,
  PASSWORD,
  requestAccount,
  signIn,
  signUp,
} from './signUp'

async function signOut(page: Page) {
  await page.goto('/settings')
  await button(page, 'Sign out').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out', exact: true }).click()
}

test('signs up with the code shown on the screen, and stays signed in', async () => {
  const { page, expectNoErrors } = await openApp()
  await signUp(page, 'ana@example.test')
  await page.reload()
  await page.getByTestId('home').waitFor()
  expect(await page.context().cookies()).toEqual([])
  expectNoErrors()
})

test('an insecure page asks for no password, because it can’t open a library', async () => {
  const { page } = await openApp()
  const { origin } = new URL(page.url())
  // Pages on localhost count as secure.
  await page.route('http://fendles.test/**', async (route) => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: origin + pathname }) })
  })
  await page.goto('http://fendles.test/sign-in/email')
  await page.getByText('Open Fendles at an address that begins with https.').waitFor()
  expect(await field(page, 'Password').count()).toBe(0)
})

test('offers to sign in if the answer about the new account was lost', async () => {
  const { page } = await openApp()
  let isFirst = true
  await page.route(`**${paths.auth.checkCode}`, async (route) => {
    if (!isFirst) return route.continue()
    isFirst = false
    await route.fetch()
    await route.abort()
  })
  await requestAccount(page, 'finn@example.test')
  await page.getByRole('alert').getByText('can’t reach the server').waitFor()
  await button(page, 'Create account').click()
  await page.getByRole('alert').getByText('Your account is ready.').waitFor()
  await button(page, 'Sign in').click()
  await field(page, 'Password').fill(PASSWORD)
  await page.keyboard.press('Enter')
  await button(page, 'Keep AI processing off').click()
  await page.waitForURL(isHomeAddress)
})

test('opens the library if the choice about AI can’t be saved, and asks again later', async () => {
  const { page } = await openApp()
  await page.route(`**${paths.me.person}`, (route) =>
    route.request().method() === 'PATCH' ? route.abort() : route.continue(),
  )
  await signUp(page, 'elsa@example.test')
  await page.getByTestId('home').waitFor()
  await page.reload()
  await button(page, 'Allow AI processing').waitFor()
})

test('rejects a wrong password, and opens the requested page with the right one', async () => {
  const { page: first } = await openApp()
  await signUp(first, 'cleo@example.test')

  const { page } = await openApp('/tasks')
  await signIn(page, 'cleo@example.test', 'eight blue herons')
  await page.getByRole('alert').getByText('That address and password don’t match.').waitFor()
  // Nothing below the message moves when it disappears.
  const below = await boxAtRest(link(page, 'Create an account'))
  await field(page, 'Password').fill(PASSWORD)
  await page.getByRole('alert').waitFor({ state: 'detached' })
  expect(await boxAtRest(link(page, 'Create an account'))).toEqual(below)
  await page.keyboard.press('Enter')
  await page.waitForURL('**/tasks')
})

test('opens and saves notes offline, but only signs out online', async () => {
  const { page } = await openApp('/', { serviceWorkers: 'allow' })
  await signUp(page, 'ben@example.test')
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.context().setOffline(true)
  await page.goto('/dev/writes')
  await makeNote(page, 'Oat milk')
  await page.goto('/')
  await page.getByText('Oat milk').first().tap()
  await noteTextOf(page).getByText('Oat milk').waitFor()
  await signOut(page)
  await page.getByRole('alertdialog').getByText('You are still signed in.').waitFor()

  await page.context().setOffline(false)
  // This setting comes from the server, so it appears after going online.
  await page.getByText('AI off').first().waitFor()
  await signOut(page)
  await page.waitForURL('**/sign-in')
  const isOfBuild = (path: string) => /^\/($|_expo|assets|@powersync|@pdf|@codes|@map)/.test(path)
  expect((await keptForOffline(page)).every(isOfBuild)).toBe(true)

  const { page: other } = await openApp()
  await signIn(other, 'ben@example.test')
  await other.waitForURL(isHomeAddress)
  await other.goto('/dev/writes')
  await noteOf(other, 'Oat milk').waitFor()
})

test.each([
  ['changes were sent', 'gil', paths.sync.push],
  ['the session was ended', 'gia', paths.auth.signOut],
])('finishes signing out if the page was reloaded while %s', async (_step, name, path) => {
  const { page } = await openApp()
  await signUp(page, `${name}@example.test`)
  // The server doesn't respond.
  await page.route(`**${path}`, () => {})
  await page.goto('/dev/writes')
  await makeNote(page, 'Rye bread')
  const asked = page.waitForRequest(`**${path}`)
  await signOut(page)
  await asked
  await page.reload()
  await page.waitForURL('**/sign-in')
  await page.unroute(`**${path}`)
  await signIn(page, `${name}@example.test`)
  await page.waitForURL('**/settings')
  await page.goto('/dev/writes')
  await noteOf(page, 'Rye bread').waitFor()
})

test('Settings still shows that the person is being signed out after they left the page', async () => {
  const { page } = await openApp()
  await signUp(page, 'gwen@example.test')
  // The server doesn't respond.
  await page.route(`**${paths.sync.push}`, () => {})
  await page.goto('/dev/writes')
  await makeNote(page, 'Rye bread')
  await signOut(page)
  await page.getByText('Sending 1 change…').waitFor()
  await button(page, 'Back').click()
  await button(page, 'Open settings and profile').click()
  await page.getByText('Sending 1 change…').waitFor({ timeout: 10_000 })
})

test('finishes signing out in another window if the first one was closed before that', async () => {
  const { page } = await openApp()
  await signUp(page, 'greta@example.test')
  const other = await page.context().newPage()
  await other.goto('/')
  await other.getByText('Your library is open in another window').waitFor()
  await page.route(`**${paths.sync.push}`, () => {})
  await page.goto('/dev/writes')
  await makeNote(page, 'Rye bread')
  const asked = page.waitForRequest(`**${paths.sync.push}`)
  await signOut(page)
  await asked
  await page.close()
  await button(other, 'Use it here').click()
  await other.waitForURL('**/sign-in')
})

test('a code can still be entered after the app was closed', async () => {
  const { page } = await openApp()
  await button(page, 'Continue with email').click()
  await field(page, 'Email').fill('hugo@example.test')
  await field(page, 'Password').fill(PASSWORD)
  await page.keyboard.press('Enter')
  await page.getByText('Fill in').waitFor()
  const later = await page.context().newPage()
  await page.close()
  await later.goto('/')
  await link(later, 'Enter it').click()
  await later.getByText('hugo@example.test').waitFor()
  await later.getByText('Fill in').click()
  await button(later, 'Create account').click()
  await button(later, 'Keep AI processing off').click()
  await later.waitForURL(isHomeAddress)
})

function keptForOffline(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const builds = await Promise.all((await caches.keys()).map((name) => caches.open(name)))
    const requests = await Promise.all(builds.map((build) => build.keys()))
    return requests.flat().map(({ url }) => new URL(url).pathname)
  })
}

test('asks to sign in again after the session ended elsewhere, and loses nothing', async () => {
  const { page } = await openApp()
  await signUp(page, 'dora@example.test')
  await page.goto('/dev/writes')
  await makeNote(page, 'Rye bread')
  await page.evaluate(async (signOut) => {
    const { session } = JSON.parse(localStorage.getItem('fendles_sign_in') ?? '')
    const headers = { 'content-type': 'application/json' }
    await fetch(signOut, { method: 'POST', headers, body: JSON.stringify({ session }) })
  }, paths.auth.signOut)

  await page.reload()
  await page.getByText('The server did not accept this sign-in.').waitFor()
  await button(page, 'Sign out').click()
  await signIn(page, 'dora@example.test')
  await page.waitForURL(isHomeAddress)
  await page.goto('/dev/writes')
  await noteOf(page, 'Rye bread').waitFor()
})

test('accepts a one-time sign-in link only once, and asks before signing anybody out', async () => {
  const server = await startTestServer({ appFolder: TEST_BUILD.folder })
  try {
    const nora = await ensureSampleLibrary(server)
    const elias = server.context.people.byEmail('elias@example.org')
    const addressFor = (person: typeof elias) =>
      oneTimeAddress(server, person?.id ?? idFrom('nobody'))
    const once = addressFor(nora)
    const { page } = await openApp(once)
    await page.getByTestId('home').waitFor()
    for (const address of [addressFor(elias), addressFor(elias), once]) {
      await page.goto(address)
      await button(page, 'Switch').waitFor()
      await expect.poll(() => page.url()).not.toContain('ticket')
      await button(page, 'Switch').click()
      await page.waitForURL(`${server.url}/`)
      await page.getByTestId('home').waitFor()
    }
    await expectMessage(page, 'The one-time sign-in link didn’t work.')
    expect(await page.evaluate(() => localStorage.getItem('fendles_sign_in'))).toContain(elias?.id)
  } finally {
    await server.stop()
  }
})
