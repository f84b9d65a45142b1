import type { Locator } from 'playwright-core'

/** Use this to repeat a touch that a busy machine may have missed. */
export const appears = (part: Locator): Promise<boolean> =>
  part.waitFor({ timeout: 10_000 }).then(
    () => true,
    () => false,
  )
