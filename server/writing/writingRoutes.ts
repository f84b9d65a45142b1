import { isoNow } from '@fendles/core/dates/rowTime'
import { AI_CONSENT_REQUIRED_ERROR } from '@fendles/core/wire/aiConsent'
import { aiTransformRequestSchema } from '@fendles/core/wire/aiTransform'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { currentNote } from '../notes/noteWords'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { NoModelError, runWritingTool } from './writingTools'

/** The writing tools of a note. They change nothing: they answer what could be changed. */
export function writingRoutes({ db, ai }: Pick<ServerContext, 'db' | 'ai'>) {
  const routes = new Hono<SignedInEnv>()

  routes.post(paths.note.transform(':id'), async (c) => {
    const rows = accountRows(db, c.get('userId'))
    const { selection, selectionStart, ...wish } = await readBody(c, aiTransformRequestSchema)
    if (!isAiAllowed(db, rows.account)) {
      const message = 'Allow AI in the settings first.'
      return c.json({ error: AI_CONSENT_REQUIRED_ERROR, message }, 403)
    }
    const note = currentNote(rows, c.req.param('id') ?? '', isoNow())
    if (note?.deleted_at !== null) {
      return c.json({ error: 'not_found', message: 'This note is no longer there.' }, 404)
    }
    const { content } = note
    const from = selection === undefined ? 0 : (selectionStart ?? content.indexOf(selection))
    const to = from + (selection ?? content).length
    if (selection !== undefined && content.slice(from, to) !== selection) {
      return c.json({ error: 'stale_selection', message: 'Those words changed.' }, 409)
    }
    try {
      return c.json(
        await runWritingTool(ai, { ...wish, content, chosen: { from, to } }, c.req.raw.signal),
      )
    } catch (error) {
      if (!(error instanceof NoModelError)) throw error
      const message =
        'This needs an AI provider, which this server doesn’t have. “List” and “Tasks” work without one.'
      return c.json({ error: 'not_configured', message }, 501)
    }
  })
  return routes
}
