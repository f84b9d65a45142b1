import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from './chromium'
import * as covers from './sample-pictures/covers'
import * as dishes from './sample-pictures/dishes'
import { type Drawing, HAND, seededChance } from './sample-pictures/drawing'
import * as garden from './sample-pictures/garden'
import * as kitchen from './sample-pictures/kitchen'
import * as paper from './sample-pictures/paper'
import * as places from './sample-pictures/places'
import * as posters from './sample-pictures/posters'
import * as products from './sample-pictures/products'
import * as sites from './sample-pictures/sites'
import { webpOf } from './webp'

const PICTURES = join(import.meta.dirname, '../server/sample/pictures')
const { lettering: _, ...books } = covers
const drawings: Record<string, Drawing> = {
  ...garden,
  ...kitchen,
  ...dishes,
  ...paper,
  ...places,
  ...books,
  ...posters,
  ...products,
  ...sites,
}

/** The sizes of pictures by the first word of their file names. All others are 960 by 720. */
const SIZES: Record<string, [width: number, height: number]> = {
  cover: [480, 720],
  poster: [480, 720],
  product: [720, 720],
  site: [960, 540],
  icon: [128, 128],
}

// Draws the pictures of the sample library. With arguments, only those whose names begin with one of them.
const wanted = process.argv.slice(2)

const browser = await launchChromium()
const page = await browser.newPage()
for (const [name, draw] of Object.entries(drawings)) {
  const file = name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
  if (wanted.length > 0 && !wanted.some((start) => file.startsWith(start))) continue
  const [width, height] = SIZES[file.split('-')[0] ?? ''] ?? [960, 720]
  const shapes = HAND + draw(seededChance())
  await page.setViewportSize({ width, height })
  await page.setContent(
    `<style>body { margin: 0 }</style><svg viewBox="0 0 ${width} ${height}">${shapes}</svg>`,
  )
  writeFileSync(join(PICTURES, `${file}.webp`), await webpOf(page, await page.screenshot(), 0.72))
}
await browser.close()
