import { createHash } from 'node:crypto'
import type { Drawing, DrawingKind } from '@fendles/core/recipes/artwork/drawing'
import { paths } from '@fendles/core/wire/paths'
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { EQUIPMENT_DRAWINGS } from './equipment'
import { INGREDIENT_DRAWINGS } from './ingredients'

const SIDE = 144
/** For screens with three pixels per point. */
const LARGE_SIDE = 3 * SIDE
/** In percent. With lower values, compression artefacts are visible around the edges. */
const QUALITY = 95

type Picture = Uint8Array<ArrayBuffer>

export type DrawnPicture = { record: Drawing; picture: Picture; largePicture: Picture }

let drawn: Promise<ReadonlyMap<string, DrawnPicture>> | undefined

export function drawings(): Promise<ReadonlyMap<string, DrawnPicture>> {
  drawn ??= drawAll()
  return drawn
}

export const drawingKey = (kind: DrawingKind, id: string) => `${kind}/${id}`

async function drawAll(): Promise<ReadonlyMap<string, DrawnPicture>> {
  const all = new Map<string, DrawnPicture>()
  for (const [id, shapes] of Object.entries(INGREDIENT_DRAWINGS)) {
    all.set(drawingKey('ingredient', id), await draw(`food-${id}`, shapes))
  }
  for (const [id, shapes] of Object.entries(EQUIPMENT_DRAWINGS)) {
    all.set(drawingKey('equipment', id), await draw(`equipment-${id}`, shapes))
  }
  return all
}

async function draw(id: string, shapes: string): Promise<DrawnPicture> {
  const picture = await paint(shapes, SIDE)
  const sha256 = createHash('sha256').update(picture).digest('hex')
  const path = paths.recipe.artImage(id, `${sha256}.webp`)
  const record = { id, sha256, path, width: SIDE, height: SIDE } as const
  return { record, picture, largePicture: await paint(shapes, LARGE_SIDE) }
}

async function paint(shapes: string, side: number): Promise<Picture> {
  const size = `width="${side}" height="${side}" viewBox="0 0 ${SIDE} ${SIDE}"`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${shapes}</svg>`
  const canvas = createCanvas(side, side)
  canvas.getContext('2d').drawImage(await loadImage(Buffer.from(svg)), 0, 0)
  return new Uint8Array(await canvas.encode('webp', QUALITY))
}
