import { createHash } from 'node:crypto'
import { drawingSchemaOf } from '@fendles/core/recipes/artwork/drawing'
import { EQUIPMENT_ART, INGREDIENT_ART } from '@fendles/core/recipes/artwork/paintings'
import { paths } from '@fendles/core/wire/paths'
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../../testServer'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const ask = (path: string) => fetch(server.url + path, { redirect: 'error' })

async function pictureAt(path: string) {
  const answer = await ask(path)
  expect(answer.headers.get('content-type')).toBe('image/webp')
  const bytes = Buffer.from(await answer.arrayBuffer())
  const { width, height } = await loadImage(bytes)
  return { bytes, size: [width, height] }
}

/** How much of a rectangle in the picture is covered, from 0 to 1. */
async function inkIn(
  bytes: Buffer,
  ...rectangle: [x: number, y: number, width: number, height: number]
) {
  const picture = await loadImage(bytes)
  const canvas = createCanvas(picture.width, picture.height).getContext('2d')
  canvas.drawImage(picture, 0, 0)
  const opacities = canvas.getImageData(...rectangle).data.filter((_, index) => index % 4 === 3)
  return opacities.reduce((sum, opacity) => sum + opacity, 0) / 255 / opacities.length
}

test.each([
  ...Object.keys(INGREDIENT_ART).map((id) => ['ingredient', id] as const),
  ...Object.keys(EQUIPMENT_ART).map((id) => ['equipment', id] as const),
])('serves a complete drawing of the %s %s on a transparent background', async (kind, id) => {
  const path = paths.recipe.drawing(kind, id)
  const answer = await ask(`${path}?format=json`)
  expect(answer.headers.get('content-type')).toMatch(/^application\/json/)
  const { image } = (await answer.json()) as { image: unknown }
  const record = drawingSchemaOf(kind).parse(image)
  const { bytes, size } = await pictureAt(record.path)
  expect(createHash('sha256').update(bytes).digest('hex')).toBe(record.sha256)
  expect(size).toEqual([144, 144])
  expect((await pictureAt(path)).size).toEqual([432, 432])

  expect(await inkIn(bytes, 0, 0, 144, 144)).toBeGreaterThan(0.1)
  // A drawing that touches an edge is probably cut off.
  const edges = [
    inkIn(bytes, 0, 0, 144, 1),
    inkIn(bytes, 0, 143, 144, 1),
    inkIn(bytes, 0, 0, 1, 144),
    inkIn(bytes, 143, 0, 1, 144),
  ]
  expect(Math.max(...(await Promise.all(edges)))).toBeLessThan(0.005)
})

test.each([
  paths.recipe.drawing('ingredient', 'toString'),
  paths.recipe.drawing('equipment', 'garlic'),
  paths.recipe.drawing('animal', 'garlic'),
  paths.recipe.artImage('food-garlic', `${'0'.repeat(64)}.webp`),
  '/v1/recipe-art/images/..%2F..%2Fapi.ts/x.webp',
])('there is no picture at %s', async (path) => {
  expect((await ask(path)).status).toBe(404)
})

test('returns no image for an ingredient without a drawing', async () => {
  const answer = await ask(`${paths.recipe.drawing('ingredient', 'snail')}?format=json`)
  expect(await answer.json()).toEqual({ image: null })
})
