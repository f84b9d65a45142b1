import type { Page } from 'playwright-core'

/**
 * Until the device has written down what was typed and chosen: that waits a moment for more, and
 * behind the other work of a new library. Nothing tells when it is done.
 */
export const untilKept = (device: Page) => device.waitForTimeout(1500)

/** What the phone's calendar holds, without a reload that would stop the reading. */
export const keptByPhone = (device: Page) =>
  device.evaluate(() => localStorage.getItem('fendles.played-calendar'))
