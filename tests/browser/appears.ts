import type { Locator } from 'playwright-core'

/**
 * Whether the element appears within ten seconds. If it doesn't, tests repeat the tap or swipe that
 * should show it, because a busy machine can miss touches.
 */
export const appears = (element: Locator): Promise<boolean> =>
  element.waitFor({ timeout: 10_000 }).then(
    () => true,
    () => false,
  )
