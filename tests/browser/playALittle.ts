import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Retries, because on a busy machine the recording may end before it can be paused. */
export async function playALittle(page: Page): Promise<void> {
  const position = page.getByRole('slider', { name: 'Position' })
  const hear = async () => {
    await page.getByRole('button', { name: /^Play recording/ }).tap()
    await expect
      .poll(async () => Number(await position.getAttribute('aria-valuenow')))
      .toBeGreaterThan(0)
    await page.getByRole('button', { name: 'Pause', exact: true }).tap({ timeout: 5000 })
    return 'paused'
  }
  await expect.poll(() => hear().catch(String)).toBe('paused')
}
