import type { BrowserContext, Page } from 'playwright-core'
import { expect } from 'vitest'
import { noteTextOf } from './noteEditor'

type Recorded = { recordedMessages: string[]; undoKeeper?: MutationObserver }

/**
 * Makes all pages store the app's messages and what it announces to screen readers, because on a busy machine a message
 * can disappear before the test sees it.
 */
export function recordMessages(context: BrowserContext): Promise<unknown> {
  return context.addInitScript(() => {
    const recordedMessages: string[] = []
    const recorded = new WeakSet<Element>()
    const record = () => {
      const messages = '[role=alert], [data-testid=announcements] > *, .cm-announced > *'
      for (const message of document.querySelectorAll(messages)) {
        if (!recorded.has(message)) recordedMessages.push(message.textContent)
        recorded.add(message)
      }
    }
    new MutationObserver(record).observe(document, { subtree: true, childList: true })
    Object.assign(globalThis, { recordedMessages })
  })
}

/** Also ends `keepUndoVisible`. */
export function forgetMessages(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { recordedMessages, undoKeeper } = globalThis as unknown as Recorded
    recordedMessages.length = 0
    undoKeeper?.disconnect()
  })
}

/** Each call looks only at messages after the one that the previous call found. */
export async function expectMessage(page: Page, words: string): Promise<void> {
  const findMessage = () =>
    page.evaluate((words) => {
      const { recordedMessages } = globalThis as unknown as Recorded
      const index = recordedMessages.findIndex((message) => message.includes(words))
      return index >= 0 ? recordedMessages.splice(0, index + 1).at(-1) : recordedMessages.join('\n')
    }, words)
  await expect.poll(findMessage).toContain(words)
}

/** Like `expectMessage`, for what the text of a note announces. */
export async function expectEditorMessage(page: Page, words: string): Promise<void> {
  const readMessages = () =>
    noteTextOf(page).evaluate(() => (globalThis as unknown as Recorded).recordedMessages)
  await expect.poll(readMessages).toContain(words)
}

/** Keeps a simulated mouse over messages with "Undo", so that the app doesn't hide them. */
export function keepUndoVisible(page: Page): Promise<void> {
  return page.evaluate(() => {
    const hover = () => {
      for (const button of document.querySelectorAll('[role=alert] [role=button]')) {
        button.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }))
      }
    }
    const undoKeeper = new MutationObserver(hover)
    undoKeeper.observe(document, { subtree: true, childList: true })
    Object.assign(globalThis, { undoKeeper })
    hover()
  })
}
