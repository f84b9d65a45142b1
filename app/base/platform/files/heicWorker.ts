import { decodeHeic, type Libheif } from '@fendles/core/files/decodeHeic'

declare function importScripts(file: string): void
declare const libheif: () => Libheif

const QUALITY = 0.9

// A separate, unchanged file, as its licence (LGPL) asks.
importScripts('libheif-bundle.js')

/** A worker, because decoding a photo takes a second or more. Answers null if the photo is broken. */
addEventListener('message', async ({ data: address }: MessageEvent<string>) => {
  postMessage(await jpegOf(address).catch(() => null))
})

async function jpegOf(address: string): Promise<Blob | null> {
  const file = await (await fetch(address)).arrayBuffer()
  const { data, width, height } = await decodeHeic(libheif(), new Uint8Array(file))
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')?.putImageData(new ImageData(data, width, height), 0, 0)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY })
}
