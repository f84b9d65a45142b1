import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { makeNote, useDevices } from './openDevice'
import { visit } from './visit'

const { openWritesPage, openHome } = useDevices()

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const row = (page: Page, title: string) => page.getByRole('button', { name: title })
const alert = (page: Page) => page.getByRole('alertdialog')

async function openSettings(name: string): Promise<Page> {
  const page = await openHome(name)
  await visit(page, '/settings')
  await button(page, 'Sign out').waitFor()
  return page
}

test('applies a chosen background immediately, and remembers a custom colour once it is confirmed', async () => {
  const page = await openSettings('ada')
  const ground = () =>
    page
      .getByTestId('ground')
      .first()
      .evaluate((view) => getComputedStyle(view).backgroundColor)
  const light = await ground()
  await page.getByRole('radio', { name: 'Dark' }).tap()
  await expect.poll(ground).not.toBe(light)
  await page.getByRole('radio', { name: 'Light' }).tap()
  await expect.poll(ground).toBe(light)

  await row(page, 'Background').tap()
  await page.getByRole('radio', { name: 'Meadow', exact: true }).tap()
  await expect.poll(ground).not.toBe(light)
  const meadow = await ground()
  const strip = await boxAtRest(page.getByRole('slider', { name: 'Hue' }))
  await page.mouse.move(strip.x + 2, strip.y + 10)
  await page.mouse.down()
  await page.mouse.move(strip.x + strip.width / 2, strip.y + 40, { steps: 5 })
  await page.mouse.up()
  expect(await ground()).toBe(meadow)
  await button(page, 'Use this colour').tap()
  await page.getByText('This is what you picked.').waitFor()
  const hue = () => page.getByRole('slider').getAttribute('aria-valuenow')
  const chosen = await hue()
  expect(Number(chosen)).toBeCloseTo(180, -1)
  await page.reload()
  await expect.poll(hue).toBe(chosen)
})

test('keeps the header opaque above scrolled rows after returning to a page', async () => {
  const page = await openSettings('eva')
  const material = page.getByTestId('header-material').filter({ visible: true })
  const opacity = () => material.evaluate((view) => getComputedStyle(view).opacity)
  expect(await opacity()).toBe('0')
  await row(page, 'Privacy').tap() // Tapping scrolls to the row first.
  await button(page, 'Allow AI processing').waitFor()
  // A page's last scroll event can arrive after another page has opened.
  await page.evaluate(() => {
    for (const view of document.querySelectorAll('div')) view.dispatchEvent(new Event('scroll'))
  })
  await button(page, 'Back').last().tap()
  await button(page, 'Sign out').waitFor()
  await expect.poll(opacity).toBe('1')
})

test('saves the choice about AI, or says that it couldn’t', async () => {
  const page = await openSettings('bea')
  await row(page, 'Privacy').getByText('AI off').waitFor()
  await row(page, 'Privacy').tap()
  const allow = button(page, 'Allow AI processing')
  const hasLeft = Promise.withResolvers<void>()
  await page.route(`**${paths.me.person}`, async (route) => {
    await hasLeft.promise
    await route.abort()
  })
  await allow.tap()
  await button(page, 'Back').last().tap()
  await button(page, 'Sign out').waitFor()
  hasLeft.resolve()
  await expectMessage(page, 'Couldn’t save your choice')
  await page.unrouteAll()
  await row(page, 'Privacy').tap()
  await expect.poll(() => allow.getAttribute('aria-pressed')).toBe('false')
  // Uses the keyboard, because a quick second tap near the last one would count as a double tap.
  await allow.press('Enter')
  await expect.poll(() => allow.getAttribute('aria-pressed')).toBe('true')
  await button(page, 'Back').last().tap()
  await row(page, 'Privacy').getByText('AI on').waitFor()
})

test('warns that clearing the cache would delete unsent changes', async () => {
  const page = await openWritesPage('cleo')
  await page.route(`**${paths.sync.push}`, (request) => request.abort())
  await makeNote(page, 'Oat milk')
  await visit(page, '/settings')
  const clear = async () => {
    await button(page, 'Sign out').tap()
    await alert(page).getByRole('button', { name: 'Clear cache and sign out' }).tap()
  }
  await clear()
  await alert(page).getByText('could not confirm that the server saved 1 change').waitFor()
  await alert(page).getByRole('button', { name: 'Cancel' }).tap()
  await page.unrouteAll()
  await clear()
  await page.waitForURL('**/sign-in')
  const next = await openWritesPage('cleo')
  await next.getByText('Oat milk').waitFor()
})

test('deletes an account only after “DELETE” was typed, and tells other devices', async () => {
  const other = await openWritesPage('dora')
  const page = await openSettings('dora')
  await button(page, 'Delete account').tap()
  const confirm = button(page, 'Delete Everything')
  const word = page.getByRole('textbox', { name: 'Type DELETE to go on' })
  await word.fill('delete')
  expect(await confirm.isDisabled()).toBe(true)
  await word.fill('DELETE')
  await confirm.tap()
  await page.waitForURL('**/sign-in')
  await expectMessage(page, 'Account deleted')

  await other.getByText('Your account was deleted').waitFor()
  await button(other, 'Remove it and sign out').tap()
  await other.waitForURL('**/sign-in')
})

test('tells a device with unsent changes that the account was deleted', async () => {
  const other = await openWritesPage('edda')
  await other.context().setOffline(true)
  await makeNote(other, 'Oat milk')
  const page = await openSettings('edda')
  await button(page, 'Delete account').tap()
  await page.getByRole('textbox', { name: 'Type DELETE to go on' }).fill('DELETE')
  await button(page, 'Delete Everything').tap()
  await page.waitForURL('**/sign-in')
  await other.context().setOffline(false)
  await other.getByText('Your account was deleted').waitFor()
})

test('opens one email for feedback, however quickly the button is pressed', async () => {
  const page = await openHome('finn')
  const mails: string[] = []
  await page.exposeFunction('openMail', (url: string) => mails.push(url))
  await page.addInitScript('window.open = window.openMail')
  await page.goto('/settings/about')
  await button(page, 'Send feedback').dblclick()
  await expect.poll(() => mails).toEqual([expect.stringContaining('Platform%3A%20Browser')])
  // Give the second tap time to open another email.
  await button(page, 'Send feedback').waitFor()
  expect(mails).toHaveLength(1)
})
