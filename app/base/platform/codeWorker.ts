import readCode from 'jsqr'

/** Enough for a code that somebody photographed. */
const LONG_EDGE = 1024

/** Runs beside the app, which would stand still for seconds on a slow device. */
addEventListener('message', async ({ data: address }: MessageEvent<string>) => {
  postMessage(await codesIn(address).catch(() => []))
})

/** Finds one code. */
async function codesIn(address: string): Promise<string[]> {
  const picture = await createImageBitmap(await (await fetch(address)).blob())
  const scale = Math.min(1, LONG_EDGE / Math.max(picture.width, picture.height))
  const [width, height] = [Math.ceil(picture.width * scale), Math.ceil(picture.height * scale)]
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) return []
  context.drawImage(picture, 0, 0, width, height)
  const code = readCode(context.getImageData(0, 0, width, height).data, width, height)
  return code ? [code.data] : []
}
