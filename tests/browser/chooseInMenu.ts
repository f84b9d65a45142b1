import type { Page } from 'playwright-core'

/**
 * Presses Enter and doesn't tap, because the rows move while the menu opens. On a busy machine, a tap could hit the
 * next row.
 */
export function chooseInMenu(page: Page, row: string): Promise<void> {
  return page.getByRole('button', { name: row, exact: true }).press('Enter')
}
