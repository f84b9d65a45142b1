import type { Locator } from 'playwright-core'

/** Whether an element appears in time. Use this to repeat a touch that a busy machine may have missed. */
export const appears = (part: Locator): Promise<boolean> =>
  part.waitFor({ timeout: 10_000 }).then(
    () => true,
    () => false,
  )
