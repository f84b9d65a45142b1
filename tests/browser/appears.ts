import type { Locator } from 'playwright-core'

/** For a touch that a busy machine may miss, and that is then made again. */
export const appears = (part: Locator): Promise<boolean> =>
  part.waitFor({ timeout: 10_000 }).then(
    () => true,
    () => false,
  )
