import type { Locator } from 'playwright-core'

/**
 * Whether the element appears within ten seconds. If not, a busy machine may have missed the touch, and the test can
 * repeat it.
 */
export const appears = (element: Locator): Promise<boolean> =>
  element.waitFor({ timeout: 10_000 }).then(
    () => true,
    () => false,
  )
