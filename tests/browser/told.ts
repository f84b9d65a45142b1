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
    const place = told.findIndex((message) => message.includes(words))
    return place >= 0 && told.splice(0, place + 1)
  }, words)
}
