import type { Page } from 'playwright-core'

export const isHomeAddress = (url: URL) => url.pathname === '/'
export const PASSWORD = 'seven blue herons'
export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
export const link = (page: Page, name: string) => page.getByRole('link', { name })
export const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })

export async function signUp(page: Page, address: string) {
  await createAccount(page, address)
  await page.waitForURL(isHomeAddress)
}

/** Afterwards the app opens the page that was originally requested. */
export async function createAccount(page: Page, address: string) {
  await requestAccount(page, address)
  await button(page, 'Keep AI processing off').click()
}

export async function requestAccount(page: Page, address: string) {
  await button(page, 'Continue with email').click()
  await field(page, 'Email').fill(address)
  await field(page, 'Password').fill(PASSWORD)
  await page.keyboard.press('Enter')
  await page.getByText('Fill in').click()
  await button(page, 'Create account').click()
}

export async function signIn(page: Page, address: string, password = PASSWORD) {
  await link(page, 'Sign in').click()
  await field(page, 'Email').fill(address)
  await field(page, 'Password').fill(password)
  await page.keyboard.press('Enter')
}
