import type { Page } from 'playwright-core'

/** Converts `png` to WebP in the browser in which `page` is open. */
export async function webpOf(page: Page, png: Buffer, quality: number): Promise<Buffer> {
  const address = await page.evaluate(
    async ([source, webpQuality]) => {
      const picture = await createImageBitmap(await (await fetch(source)).blob())
      const canvas = document.createElement('canvas')
      canvas.width = picture.width
      canvas.height = picture.height
      canvas.getContext('2d')?.drawImage(picture, 0, 0)
      return canvas.toDataURL('image/webp', webpQuality)
    },
    [`data:image/png;base64,${png.toString('base64')}`, quality] as const,
  )
  return Buffer.from(address.split(',')[1] ?? '', 'base64')
}
