import readCode from 'jsqr'

/** Larger pictures are scaled down to this size, which is enough to recognize a photographed QR code. */
const MAX_EDGE = 1024

/** A worker, because decoding would block the app for seconds on a slow device. */
addEventListener('message', async ({ data: address }: MessageEvent<string>) => {
  postMessage(await codesIn(address).catch(() => []))
})

async function codesIn(address: string): Promise<string[]> {
  const picture = await createImageBitmap(await (await fetch(address)).blob())
  const scale = Math.min(1, MAX_EDGE / Math.max(picture.width, picture.height))
  const [width, height] = [Math.ceil(picture.width * scale), Math.ceil(picture.height * scale)]
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) return []
  context.drawImage(picture, 0, 0, width, height)
  const read = (x: number, y: number, wide: number, high: number) => {
    const code = readCode(context.getImageData(x, y, wide, high).data, wide, high)
    return code ? [code.data] : []
  }
  const code = read(0, 0, width, height)
  if (code.length > 0) return code
  // If there are two codes, the decoder mixes up their corners and finds neither, so each half is tried separately.
  const [halfWidth, halfHeight] = [Math.ceil(width / 2), Math.ceil(height / 2)]
  const halves = [
    read(0, 0, halfWidth, height),
    read(width - halfWidth, 0, halfWidth, height),
    read(0, 0, width, halfHeight),
    read(0, height - halfHeight, width, halfHeight),
  ]
  return [...new Set(halves.flat())]
}
