import { olderNotesAnswerSchema } from '@fendles/core/wire/olderNotes'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../../context'
import { aiNotAllowed } from '../../people/aiNotAllowed'
import { isAiAllowed } from '../../people/personSettings'
import type { SignedInEnv } from '../../people/signedIn'
import { readBody } from '../../readBody'
import { accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import {
  endOlderNotes,
  latestRun,
  olderNotesForDevice,
  saveRun,
  startOlderNotes,
} from './olderNotesRun'

/** Starts reading the links of older notes, and reports the progress. */
export function olderNotesRoutes({ db, jobs }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.get(paths.me.latestMediaBackfill, (c) =>
    c.json(olderNotesForDevice(accountRows(db, c.get('userId')))),
  )

  routes.post(paths.me.mediaBackfills, (c) => {
    const account = c.get('userId')
    const rows = accountRows(db, account)
    if (!isAiAllowed(db, account)) return aiNotAllowed(c)
    const latest = latestRun(rows)
    if (latest && !latest.isOver) {
      return c.json(
        { error: 'already_running', message: 'Older links are already being read.' },
        409,
      )
    }
    transaction(db, () => {
      const subject = startOlderNotes(rows)
      jobs.add({ kind: 'read_older', account, subject })
    })
    return c.json(olderNotesForDevice(rows))
  })

  routes.post(paths.me.mediaBackfillAnswer(':id'), async (c) => {
    const { goAhead } = await readBody(c, olderNotesAnswerSchema)
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const run = latestRun(rows)
    if (!run || run.id !== c.req.param('id')) return c.notFound()
    // Another device may have answered already.
    if (run.isOver || run.summary.phase !== 'awaiting_confirmation') {
      return c.json(olderNotesForDevice(rows))
    }
    transaction(db, () => {
      if (goAhead) {
        saveRun(rows, { ...run, summary: { ...run.summary, phase: 'running' } })
        jobs.add({ kind: 'read_older', account, subject: run.id })
      } else endOlderNotes(rows, run, 'declined')
    })
    return c.json(olderNotesForDevice(rows))
  })
  return routes
}
