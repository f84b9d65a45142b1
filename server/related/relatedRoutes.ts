import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { longMerges, MergeNeeded } from '../operations/merging/longMerges'
import { undoMerge } from '../operations/noteMerges'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { accepted_merges } from '../storage/serverTables'

/** What devices ask about notes that belong together. */
export function relatedRoutes({ db, related, wakeUps }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.post(paths.note.refreshRelated(':id'), async (c) => {
    const account = c.get('userId')
    const note = accountRows(db, account).find(notes, c.req.param('id') ?? '')
    if (!note) return notFound(c, 'This note is not in your library.')
    if (!isAiAllowed(db, account)) return aiNotAllowed(c)
    const isDone = await related.refreshNow(account, note.id)
    return c.json({ status: isDone ? 'done' : 'queued' })
  })

  routes.post(paths.librarian.undoMerge(':id'), async (c) => {
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const suggestion = rows.find(merge_suggestions, c.req.param('id') ?? '')
    const accepted = suggestion && rows.find(accepted_merges, suggestion.id)
    if (!accepted) return notFound(c, 'These notes were never merged.')
    if (accepted.undone_at !== null) {
      return c.json({ error: 'already_undone', message: 'These notes are apart already.' }, 409)
    }
    const now = isoNow()
    await withLongMerges(account, (merge) =>
      transaction(db, () => {
        undoMerge({ rows, now, madeAt: now, merge }, suggestion)
        rows.update(merge_suggestions, suggestion.id, { status: 'pending', updated_at: now })
      }),
    )
    wakeUps.wake(account)
    return c.json({})
  })
  return routes
}

/** Does the work again once the merge that it needs is there. */
async function withLongMerges(
  account: AccountId,
  work: (merge: ReturnType<typeof longMerges>['merge']) => void,
): Promise<void> {
  const merges = longMerges(account)
  while (true) {
    try {
      return work(merges.merge)
    } catch (error) {
      if (!(error instanceof MergeNeeded)) throw error
      await merges.prepare(error.sides)
    }
  }
}

function notFound(c: Context, message: string) {
  return c.json({ error: 'not_found', message }, 404)
}
