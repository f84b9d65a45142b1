/** Enough for a code that somebody photographed, and searched before it is noticed. */
const LONG_EDGE = 1024

/** Finds one code. The camera's package would load its own reader from a foreign site. */
export async function readCodes(address: string): Promise<string[]> {
  const picture = await createImageBitmap(await (await fetch(address)).blob())
  const scale = Math.min(1, LONG_EDGE / Math.max(picture.width, picture.height))
  const [width, height] = [Math.ceil(picture.width * scale), Math.ceil(picture.height * scale)]
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) return []
  context.drawImage(picture, 0, 0, width, height)
  picture.close()
  const { default: readCode } = await import('jsqr')
  const code = readCode(context.getImageData(0, 0, width, height).data, width, height)
  return code ? [code.data] : []
}
