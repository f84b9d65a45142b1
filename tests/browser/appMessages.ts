import type { BrowserContext, Page } from 'playwright-core'
import { expect } from 'vitest'

type Told = { told: string[]; offers?: MutationObserver }

/**
 * Makes all pages store the app's messages, because on a busy machine a message can disappear before the test sees
 * it.
 */
export function recordMessages(context: BrowserContext): Promise<unknown> {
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

/** Forgets all messages so far, and ends `keepUndoVisible`. */
export function forgetMessages(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { told, offers } = globalThis as unknown as Told
    told.length = 0
    offers?.disconnect()
  })
}

/** Waits for a message that comes after all those that were expected before. */
export async function expectMessage(page: Page, words: string): Promise<void> {
  const told = () =>
    page.evaluate((words) => {
      const { told } = globalThis as unknown as Told
      const index = told.findIndex((message) => message.includes(words))
      return index >= 0 ? told.splice(0, index + 1).at(-1) : told.join('\n')
    }, words)
  await expect.poll(told).toContain(words)
}

/**
 * Keeps messages with "Undo" visible from now on, for tests that check other things first. Simulates a mouse above the
 * message, which stops the app from hiding it.
 */
export function keepUndoVisible(page: Page): Promise<void> {
  return page.evaluate(() => {
    const rest = () => {
      for (const button of document.querySelectorAll('[role=alert] [role=button]')) {
        button.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }))
      }
    }
    const offers = new MutationObserver(rest)
    offers.observe(document, { subtree: true, childList: true })
    Object.assign(globalThis, { offers })
    rest()
  })
}
