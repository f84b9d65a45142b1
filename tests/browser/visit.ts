import type { Page } from 'playwright-core'

/**
 * Opens another page within the running app. Loading the whole app again takes five times as long, so use `page.goto`
 * and `page.reload` only to test what survives a reload.
 */
export async function visit(page: Page, address: string): Promise<void> {
  await page.evaluate(async (address) => {
    history.pushState(null, '', address)
    dispatchEvent(new PopStateEvent('popstate'))
    // Wait until the previous page has been replaced.
    for (let frames = 0; frames < 2; frames += 1) await new Promise(requestAnimationFrame)
  }, address)
}
