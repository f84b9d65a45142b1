import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from './chromium'
import { type Drawing, HAND, seededChance } from './sample-pictures/drawing'
import * as garden from './sample-pictures/garden'
import * as kitchen from './sample-pictures/kitchen'
import * as paper from './sample-pictures/paper'
import * as places from './sample-pictures/places'

const PICTURES = join(import.meta.dirname, '../server/sample/pictures')
const drawings: Record<string, Drawing> = { ...garden, ...kitchen, ...paper, ...places }

const browser = await launchChromium()
const page = await browser.newPage({ viewport: { width: 960, height: 720 } })
for (const [name, draw] of Object.entries(drawings)) {
  const shapes = HAND + draw(seededChance())
  await page.setContent(
    `<style>body { margin: 0 }</style><svg viewBox="0 0 960 720">${shapes}</svg>`,
  )
  const shot = await page.screenshot()
  const webp = await page.evaluate(
    async (png) => {
      const picture = await createImageBitmap(await (await fetch(png)).blob())
      const canvas = document.createElement('canvas')
      canvas.width = picture.width
      canvas.height = picture.height
      canvas.getContext('2d')?.drawImage(picture, 0, 0)
      return canvas.toDataURL('image/webp', 0.72)
    },
    `data:image/png;base64,${shot.toString('base64')}`,
  )
  const file = `${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}.webp`
  writeFileSync(join(PICTURES, file), Buffer.from(webp.split(',')[1] ?? '', 'base64'))
}
await browser.close()
