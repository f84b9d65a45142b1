import type { AccountId } from '@fendles/core/ids/recordId'
import {
  changeActsRequestSchema,
  chosenActsRequestSchema,
  undoActRequestSchema,
} from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../../context'
import { notFound } from '../../notFound'
import type { SignedInEnv } from '../../people/signedIn'
import { BODY_LIMITS, readBody } from '../../readBody'
import { refuseIfOthersWouldSee } from '../../sharing/refuseIfOthersWouldSee'
import { accountRows } from '../../storage/accountRows'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import { acceptedMerges, activityPage } from './activity'
import { applyOrStartRun, type Work } from './applyOrStartRun'
import { changeSetDetail, createOpenChangeSetReader, currentActs } from './changeSets'
import { previewChange, previewUndo } from './previewChange'

/** None of these routes needs AI, so that people who have turned it off can still decide and undo everything. */
export function actRoutes(context: ServerContext) {
  const { db, librarian } = context
  const openSets = createOpenChangeSetReader(db)
  const routes = new Hono<SignedInEnv>()
  const { librarian: at } = paths

  routes.get(at.activity, (c) =>
    c.json(activityPage(accountRows(db, c.get('userId')), c.req.query('cursor'))),
  )
  routes.get(at.merges, (c) => c.json({ merges: acceptedMerges(accountRows(db, c.get('userId'))) }))
  routes.get(at.changeSets, async (c) => c.json({ changeSets: await openSets(c.get('userId')) }))
  routes.get(at.changeSet(':id'), async (c) => {
    const detail = await changeSetDetail(accountRows(db, c.get('userId')), idOf(c))
    return detail ? c.json(detail) : gone(c)
  })

  routes.post(at.undoAction(':id'), async (c) => {
    const account = c.get('userId')
    const act = accountRows(db, account).find(librarian_acts, idOf(c))
    if (!act) return gone(c)
    if (act.status === 'undone') {
      return c.json({ error: 'already_undone', message: 'This was put back already.' }, 409)
    }
    const { told = [] } = (await readBody(c, undoActRequestSchema.nullable())) ?? {}
    // Not 409, because devices would treat that as "already undone".
    await refuseIfNotWarned(c, { does: 'undo', actIds: [act.id] }, { told, status: 422 })
    const { failed, partly } = await librarian.undoActs({ account, actIds: [act.id], told })
    const [refused] = failed
    if (refused) return c.json({ error: 'changed_since', message: refused.message }, 422)
    return c.json({ message: partly[0]?.message ?? null })
  })

  routes.post(at.applyChangeSet(':id'), async (c) => {
    const { work, check } = await workOf(c, 'apply', 'proposed')
    const done = await applyOrStartRun(context, c.get('userId'), work, check)
    if ('runId' in done) return c.json({ status: 'running', runId: done.runId })
    const detail = await changeSetDetail(accountRows(db, c.get('userId')), work.changeSetId)
    const { count: appliedCount, ...rest } = done
    return detail ? c.json({ status: 'settled', ...detail, appliedCount, ...rest }) : gone(c)
  })

  routes.post(at.undoChangeSet(':id'), async (c) => {
    const { work, check } = await workOf(c, 'undo', 'applied')
    const done = await applyOrStartRun(context, c.get('userId'), work, check)
    if ('runId' in done) return c.json({ status: 'running', runId: done.runId })
    if (work.actIds.length === 0 && !accountRows(db, c.get('userId')).find(change_sets, idOf(c))) {
      return gone(c)
    }
    const { count: undoneCount, ...rest } = done
    const status = rest.failed.length === 0 ? 'succeeded' : undoneCount > 0 ? 'partial' : 'failed'
    return c.json({ status, undoneCount, ...rest })
  })

  /** The acts to apply or undo: those named in the request, or else all with this `status`. */
  async function workOf(c: Context<SignedInEnv>, does: Work['does'], status: string) {
    const changeSetId = idOf(c)
    const acts = await currentActs(accountRows(db, c.get('userId')), changeSetId)
    const body = await readBody(c, changeActsRequestSchema.nullable(), BODY_LIMITS.choices)
    const { actionIds, told = [] } = body ?? {}
    const wanted = actionIds && new Set(actionIds)
    const meant = acts.filter((act) => wanted?.has(act.id) ?? act.status === status)
    const work: Work = { does, changeSetId, actIds: meant.map(({ id }) => id), told }
    return { work, check: () => refuseIfNotWarned(c, work, { told }) }
  }

  /** Refuses the request if more people would see notes than the person was `told` about. */
  async function refuseIfNotWarned(
    c: Context<SignedInEnv>,
    { does, actIds }: Pick<Work, 'does' | 'actIds'>,
    { told, status }: { told: AccountId[]; status?: 422 },
  ): Promise<void> {
    const rows = accountRows(db, c.get('userId'))
    const change = () =>
      does === 'apply' ? previewChange(rows, actIds) : previewUndo(rows, actIds)
    await refuseIfOthersWouldSee(c, rows, { told, change, status })
  }

  for (const [path, decide] of [
    [at.dismissChangeSet(':id'), librarian.dismissActs],
    [at.reopenChangeSet(':id'), librarian.reopenActs],
  ] as const) {
    routes.post(path, async (c) => {
      const account = c.get('userId')
      const { actionIds: actIds } = await chosen(c)
      await decide({ account, changeSetId: idOf(c), actIds })
      const detail = await changeSetDetail(accountRows(db, account), idOf(c))
      return detail ? c.json(detail) : gone(c)
    })
  }
  return routes
}

/** Without a body, all acts are meant. */
async function chosen(c: Context) {
  return (await readBody(c, chosenActsRequestSchema.nullable(), BODY_LIMITS.choices)) ?? {}
}

function idOf(c: Context): string {
  return c.req.param('id') ?? ''
}

function gone(c: Context) {
  return notFound(c, 'This is no longer there.')
}
