import type { Page } from 'playwright-core'

/** Presses Enter, because the rows move while the menu opens, and a tap could hit the next one. */
export function chooseInMenu(page: Page, row: string): Promise<void> {
  return page.getByRole('button', { name: row, exact: true }).press('Enter')
}
