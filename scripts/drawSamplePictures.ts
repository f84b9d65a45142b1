import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from './chromium'
import { type Drawing, HAND, seededChance } from './sample-pictures/drawing'
import * as garden from './sample-pictures/garden'
import * as kitchen from './sample-pictures/kitchen'
import * as paper from './sample-pictures/paper'
import * as places from './sample-pictures/places'
import { webpOf } from './webp'

const PICTURES = join(import.meta.dirname, '../server/sample/pictures')
const drawings: Record<string, Drawing> = { ...garden, ...kitchen, ...paper, ...places }

const browser = await launchChromium()
const page = await browser.newPage({ viewport: { width: 960, height: 720 } })
for (const [name, draw] of Object.entries(drawings)) {
  const shapes = HAND + draw(seededChance())
  await page.setContent(
    `<style>body { margin: 0 }</style><svg viewBox="0 0 960 720">${shapes}</svg>`,
  )
  const picture = await webpOf(page, await page.screenshot(), 0.72)
  const file = `${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}.webp`
  writeFileSync(join(PICTURES, file), picture)
}
await browser.close()
