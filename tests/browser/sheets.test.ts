import { expect, test } from 'vitest'
import { useApp } from './openApp'

const openApp = useApp()

async function openGallery(gallery: string) {
  const { page, expectNoErrors } = await openApp(`/dev/gallery?page=${gallery}`)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const answer = (words: string) => page.getByTestId('gallery-report').getByText(words).waitFor()
  const hasFocus = (name: string) =>
    button(name).evaluate((element) => element === document.activeElement)
  return { page, expectNoErrors, button, answer, hasFocus }
}

test('a menu answers a tap, a key, Escape and a tap beside it', async () => {
  const { page, expectNoErrors, button, answer, hasFocus } = await openGallery('menus')
  await button('Recording menu').tap()
  await button('Copy words').tap()
  await answer('menu: 1')

  await button('Menu with a title').press('Enter')
  await button('Only this event').press('Enter')
  await answer('menu: 0')
  expect(await hasFocus('Menu with a title')).toBe(true)

  await button('Menu with a title').press('Enter')
  await button('Only this event').waitFor()
  await page.keyboard.press('Escape')
  await answer('menu: 2')
  expect(await hasFocus('Menu with a title')).toBe(true)

  await button('Recording menu').tap()
  // A trial waits until the menu has come to rest.
  await button('Copy words').tap({ trial: true })
  await page.touchscreen.tap(200, 40)
  await answer('menu: 3')
  expectNoErrors()
})

test('a sheet closes by its button and by Escape, and opens again', async () => {
  const { page, expectNoErrors, button, answer, hasFocus } = await openGallery('sheets')
  await button('Sheet without results').press('Enter')
  // The first one is the dimmed screen behind the sheet.
  await button('Close').last().press('Enter')
  await answer('closed: Sheet without results')
  expect(await hasFocus('Sheet without results')).toBe(true)

  await button('Overflow menu').tap()
  await button('Mark read').tap()
  await answer('chose stateVerb')
  await page.keyboard.press('Escape')
  await answer('closed: Overflow menu')
  await button('Overflow menu').tap()
  await button('Mark read').waitFor()
  expectNoErrors()
})

test('an alert answers its buttons and Escape', async () => {
  const { page, expectNoErrors, button, answer, hasFocus } = await openGallery('menus')
  await button('Alert').press('Enter')
  await button('Sign out').press('Enter')
  await answer('alert: Sign out')
  await button('Alert').press('Enter')
  await button('Sign out').waitFor()
  await page.keyboard.press('Escape')
  await answer('alert: dismissed')
  expect(await hasFocus('Alert')).toBe(true)
  expectNoErrors()
})
