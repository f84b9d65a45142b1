import type { Locator } from 'playwright-core'

/**
 * Whether the part appears within ten seconds. If not, a busy machine may have missed the touch, and the test can
 * repeat it.
 */
export const appears = (part: Locator): Promise<boolean> =>
  part.waitFor({ timeout: 10_000 }).then(
    () => true,
    () => false,
  )
