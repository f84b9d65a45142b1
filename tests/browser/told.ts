import type { BrowserContext, Page } from 'playwright-core'
import { expect } from 'vitest'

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
  const told = () =>
    page.evaluate((words) => {
      const { told } = globalThis as unknown as Told
      const index = told.findIndex((message) => message.includes(words))
      return index >= 0 ? told.splice(0, index + 1).at(-1) : told.join('\n')
    }, words)
  await expect.poll(told).toContain(words)
}

/**
 * From now on the page leaves an offer to undo where it is, for tests that look at more before. The app
 * does so by itself under a mouse that rests on it.
 */
export function keepOffers(page: Page): Promise<void> {
  return page.evaluate(() => {
    const rest = () => {
      for (const button of document.querySelectorAll('[role=alert] [role=button]')) {
        button.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }))
      }
    }
    new MutationObserver(rest).observe(document, { subtree: true, childList: true })
    rest()
  })
}
