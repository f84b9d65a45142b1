import { isoNow } from '@fendles/core/dates/rowTime'
import {
  type AiTransformTextRequest,
  aiTransformRequestSchema,
  aiTransformTextRequestSchema,
} from '@fendles/core/wire/aiTransform'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { refreshNote } from '../notes/changeNoteText'
import { notFound } from '../notFound'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { NoModelError, runWritingTool } from './writingTools'

/** The writing tools return suggestions and never change a note. */
export function writingRoutes({ db, ai }: Pick<ServerContext, 'db' | 'ai'>) {
  const routes = new Hono<SignedInEnv>()

  routes.post(paths.note.transform(':id'), async (c) => {
    const rows = accountRows(db, c.get('userId'))
    const body = await readBody(c, aiTransformRequestSchema, BODY_LIMITS.note)
    if (!isAiAllowed(db, rows.account)) return aiNotAllowed(c)
    const note = refreshNote(rows, c.req.param('id') ?? '', isoNow())
    if (note?.deleted_at !== null) {
      return notFound(c, 'This note is no longer there.')
    }
    return answer(c, { ...body, content: note.content })
  })

  routes.post(paths.note.transformText, async (c) => {
    const body = await readBody(c, aiTransformTextRequestSchema, BODY_LIMITS.note)
    if (!isAiAllowed(db, c.get('userId'))) return aiNotAllowed(c)
    return answer(c, body)
  })

  async function answer(
    c: Context<SignedInEnv>,
    { content, selection, selectionStart, ...request }: AiTransformTextRequest,
  ): Promise<Response> {
    const from = selection === undefined ? 0 : (selectionStart ?? content.indexOf(selection))
    const to = from + (selection ?? content).length
    if (selection !== undefined && content.slice(from, to) !== selection) {
      return c.json({ error: 'stale_selection', message: 'Those words changed.' }, 409)
    }
    try {
      const account = c.get('userId')
      const helpers = { account, ai: ai?.(account) ?? null, stopped: c.req.raw.signal }
      return c.json(await runWritingTool(helpers, { ...request, content, chosen: { from, to } }))
    } catch (error) {
      if (c.req.raw.signal.aborted) return c.body(null)
      if (!(error instanceof NoModelError)) throw error
      const message =
        'This needs an AI provider, which this server doesn’t have. “List” and “Tasks” work without one.'
      return c.json({ error: 'not_configured', message }, 501)
    }
  }
  return routes
}
