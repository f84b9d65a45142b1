import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from './chromium'
import { webpOf } from './webp'

// Draws the README's picture of Home. On the left is the top of Home in light mode, on the right the newest notes and
// the fendles in dark mode.
// Needs a machine with an emoji font. Pass the address that `npm start` prints for the sample library:
//   npx tsx scripts/drawHome.ts "http://localhost:4040/dev-sign-in?ticket=…"
const [address] = process.argv.slice(2)
if (address === undefined) throw new Error('Pass the address of the sample library as an argument.')
const FOLDER = join(import.meta.dirname, '../docs')
const PHONE = { width: 393, height: 852 }
const HEADING_TOP = 56

const browser = await launchChromium()
const page = await browser.newPage({ viewport: PHONE, deviceScaleFactor: 2, hasTouch: true })
await page.goto(address, { timeout: 120_000 })
await page.getByTestId('home-fendles').waitFor({ timeout: 120_000 })
await page.getByLabel('Downloading your library').waitFor({ state: 'detached' })

const dismissButtons = page.getByRole('button', { name: 'Dismiss' })
while ((await dismissButtons.count()) > 0) {
  await dismissButtons.first().click()
  await page.waitForTimeout(1000)
}
const top = await screen('light')
const recent = await page.getByText('Recent', { exact: true }).boundingBox()
await page.mouse.move(PHONE.width / 2, PHONE.height / 2)
await page.mouse.wheel(0, (recent?.y ?? 0) - HEADING_TOP)
const screens = [top, await screen('dark')]

const sheet = await browser.newPage({
  viewport: { width: 2 * PHONE.width + 72, height: PHONE.height + 48 },
  deviceScaleFactor: 1.5,
})
await sheet.setContent(`<style>
  body { display: flex; gap: 24px; margin: 24px }
  img { width: ${PHONE.width}px; border-radius: 40px; box-shadow: 0 0 0 1px #8883, 0 4px 20px #0003 }
</style>${screens.map((png) => `<img src="data:image/png;base64,${png}">`).join('')}`)
const picture = await sheet.screenshot({ omitBackground: true })
mkdirSync(FOLDER, { recursive: true })
writeFileSync(join(FOLDER, 'home.webp'), await webpOf(sheet, picture, 0.85))
await browser.close()

async function screen(colorScheme: 'light' | 'dark'): Promise<string> {
  await page.emulateMedia({ colorScheme })
  await page.waitForTimeout(1000)
  return (await page.screenshot()).toString('base64')
}
