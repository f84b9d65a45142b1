import { UNDO_WINDOW_MS } from '@fendles/core/ids/limits'
import type { BrowserContext, Page } from 'playwright-core'

type Told = { told: string[] }

/**
 * Has the pages keep what the app tells the person: a message goes by itself, on a busy machine
 * before a test has looked.
 */
export function keepMessages(context: BrowserContext): Promise<unknown> {
  return context.addInitScript(() => {
    const told: string[] = []
    const seen = new WeakSet<Element>()
    const look = () => {
      for (const message of document.querySelectorAll('[role=alert]')) {
        if (!seen.has(message)) told.push(message.textContent)
        seen.add(message)
      }
    }
    new MutationObserver(look).observe(document, { subtree: true, childList: true })
    Object.assign(globalThis, { told })
  })
}

/** Until the app has told this, after all that was expected before. */
export async function expectTold(page: Page, words: string): Promise<void> {
  await page.waitForFunction((words) => {
    const { told } = globalThis as unknown as Told
    const index = told.findIndex((message) => message.includes(words))
    return index >= 0 && told.splice(0, index + 1)
  }, words)
}

/** From now on the page leaves an offer to undo where it is, for tests that look at more before. */
export function keepOffers(page: Page): Promise<void> {
  return page.evaluate((undoWindowMs) => {
    const start = globalThis.setTimeout
    const setTimeout = (run: () => void, ms = 0, ...rest: []) => {
      const isOffer = ms > undoWindowMs - 1000 && ms <= undoWindowMs
      return start(run, isOffer ? 100 * ms : ms, ...rest)
    }
    Object.assign(globalThis, { setTimeout })
  }, UNDO_WINDOW_MS)
}
