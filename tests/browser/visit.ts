import type { Page } from 'playwright-core'

/**
 * Goes to a page of the app, in place of the one that is open. To load the whole app anew there takes
 * five times longer; `page.goto` and `page.reload` are for tests of what outlasts that.
 */
export async function visit(page: Page, address: string): Promise<void> {
  await page.evaluate(async (address) => {
    history.pushState(null, '', address)
    dispatchEvent(new PopStateEvent('popstate'))
    // Until the old page has made way.
    for (let frames = 0; frames < 2; frames += 1) await new Promise(requestAnimationFrame)
  }, address)
}
