import { drawingKindSchema } from '@fendles/core/recipes/artwork/drawing'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import { type DrawnPicture, drawingKey, drawings } from './drawings'

const DAY = 24 * 3600

/** No sign-in is needed. */
export function artRoutes() {
  const routes = new Hono()

  routes.get(paths.recipe.artImage(':id', ':file'), async (c) => {
    const all = [...(await drawings()).values()]
    const drawing = all.find(({ record }) => record.path === c.req.path)
    return drawing ? send(drawing.picture, 'max-age=31536000, immutable') : c.notFound()
  })

  routes.get(paths.recipe.drawing(':kind', ':id'), async (c) => {
    const kind = drawingKindSchema.safeParse(c.req.param('kind')).data
    const drawing = kind && (await drawings()).get(drawingKey(kind, c.req.param('id') ?? ''))
    if (c.req.query('format') === 'json') return c.json({ image: drawing?.record ?? null })
    // Devices keep drawings for offline use, and check for better ones after a day.
    const caching = `max-age=${DAY}, stale-while-revalidate=${365 * DAY}`
    return drawing ? send(drawing.largePicture, caching) : c.notFound()
  })

  return routes
}

function send(picture: DrawnPicture['picture'], caching: string): Response {
  const headers = { 'content-type': 'image/webp', 'cache-control': `public, ${caching}` }
  return new Response(picture, { headers })
}
