import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from './chromium'

const ASSETS = join(import.meta.dirname, '../app/assets')

// Android crops `icon-foreground.png` to a circle of two thirds of its size, so the logo in it is smaller.
const PICTURES = [
  { file: 'icon.png', size: 1024, ground: true, scale: 1 },
  { file: 'icon-foreground.png', size: 1024, ground: false, scale: 0.72 },
  { file: 'splash.png', size: 640, ground: false, scale: 1.5 },
  { file: 'favicon.png', size: 96, ground: false, scale: 1.6 },
  { file: 'notification.png', size: 96, ground: false, scale: 1.6, isStencil: true },
]

// Turns the logo into a white shape on a transparent background. Android ignores the colours of notification icons.
const STENCIL = `
  #mark > * { fill: white }
  #mark > :nth-child(2) { fill: black }
  svg { filter: url('data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"><filter id="white"><feColorMatrix values="0 0 0 0 1 0 0 0 0 1 0 0 0 0 1 1 0 0 0 0"/></filter></svg>#white') }`

const svg = readFileSync(join(import.meta.dirname, '../app/public/icon.svg'), 'utf8')
const browser = await launchChromium()
for (const { file, size, ground, scale, isStencil } of PICTURES) {
  const page = await browser.newPage({ viewport: { width: size, height: size } })
  await page.setContent(`<style>
    body { margin: 0 } svg { display: block; width: 100vw }
    #mark { transform: scale(${scale}); transform-origin: center }
    #ground { display: ${ground ? 'inline' : 'none'} }
    ${isStencil ? STENCIL : ''}
  </style>${svg}`)
  await page.screenshot({ path: join(ASSETS, file), omitBackground: true })
  await page.close()
}
await browser.close()
