import type { Page } from 'playwright-core'

/**
 * With a key: while a menu rises, one row after the other passes under a finger, and on a busy machine a
 * test would press the next one.
 */
export function chooseInMenu(page: Page, row: string): Promise<void> {
  return page.getByRole('button', { name: row, exact: true }).press('Enter')
}
