import { idFrom } from '@fendles/core/ids/recordId'
import { type FillFendleResponse, fillFendleRequestSchema } from '@fendles/core/wire/fillFendle'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../../context'
import { notFound } from '../../notFound'
import { liveFendle } from '../../operations/fendleTwins'
import { aiNotAllowed } from '../../people/aiNotAllowed'
import { isAiAllowed } from '../../people/personSettings'
import type { SignedInEnv } from '../../people/signedIn'
import { readBody } from '../../readBody'
import { accountRows } from '../../storage/accountRows'
import { openProposals } from '../acts/openProposals'
import { readAct } from '../acts/proposedAct'
import { PERSON_WAITS_TIMEOUT_MS } from '../model/asker'
import { openLibrarianWork } from '../model/librarianWork'
import { fendleFilledBy, findNotesForFendle } from './findNotesForFendle'

/** Suggests notes for a fendle when the person asks for them. */
export function fillRoute(context: ServerContext) {
  const { db, librarian, meaning } = context
  return new Hono<SignedInEnv>().post(paths.fendle.fill(':id'), async (c) => {
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const request = await readBody(c, fillFendleRequestSchema)
    const fendle = liveFendle(rows, idFrom(c.req.param('id') ?? ''))
    if (!fendle) return notFound(c, 'This fendle is gone.')
    if (!isAiAllowed(db, account)) return aiNotAllowed(c)

    const work = openLibrarianWork(context, account, c.req.raw.signal, PERSON_WAITS_TIMEOUT_MS)
    const { acts, ...result } = await findNotesForFendle(work, meaning, {
      ...request,
      id: fendle.id,
    })
    const earlier = openProposals(rows, 'fill').filter(
      (act) => fendleFilledBy(readAct(act)) === fendle.id,
    )
    const title = 'Found for a fendle'
    const changeSetId = await librarian.proposeActs({ account, source: 'fill', title, acts })
    await librarian.withdrawActs({ account, actIds: earlier.map(({ id }) => id) })
    const answer: FillFendleResponse = { ...result, proposed: changeSetId !== null, changeSetId }
    return c.json(answer)
  })
}
