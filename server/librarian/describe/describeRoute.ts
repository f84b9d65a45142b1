import { idFrom } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import { aiNotConfigured } from '../../ai/aiNotConfigured'
import type { ServerContext } from '../../context'
import { notFound } from '../../notFound'
import { liveFendle } from '../../operations/fendleTwins'
import { aiNotAllowed } from '../../people/aiNotAllowed'
import { isAiAllowed } from '../../people/personSettings'
import type { SignedInEnv } from '../../people/signedIn'
import { accountRows } from '../../storage/accountRows'
import { actsOfSet } from '../acts/changeSets'
import { createAsker, PERSON_WAITS_TIMEOUT_MS } from '../model/asker'
import { askForDescriptions } from './describeFendles'

/** Has AI write a fendle's description, which devices receive through sync, not in the response. */
export function describeRoute({ db, ai, filing, librarian }: ServerContext) {
  return new Hono<SignedInEnv>().post(paths.fendle.describe(':id'), async (c) => {
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const fendle = liveFendle(rows, idFrom(c.req.param('id') ?? ''))
    if (!fendle) return notFound(c, 'This fendle is gone.')
    if (!isAiAllowed(db, account)) return aiNotAllowed(c)
    if (!ai) return aiNotConfigured(c, 501)
    const asker = createAsker({ db, ai }, account, c.req.raw.signal, PERSON_WAITS_TIMEOUT_MS)
    const descriptions = await askForDescriptions({ rows, filing, asker }, [fendle.id])
    const description = descriptions.get(fendle.id)
    if (!description) {
      return c.json({ error: 'no_answer', message: 'The AI provider gave no description.' }, 502)
    }
    if (liveFendle(rows, fendle.id)?.description !== fendle.description) {
      return c.json(
        { error: 'changed_since', message: 'The description has been changed in the meantime.' },
        409,
      )
    }
    const payload = { categoryId: fendle.id, description }
    const id = await librarian.proposeActs({
      account,
      source: 'fill',
      title: 'Description',
      acts: [{ opType: 'write_category_description', payload }],
    })
    const actIds = id ? actsOfSet(rows, id).map((act) => act.id) : []
    const { failed } = await librarian.applyActs({ account, actIds, by: 'person' })
    const [refused] = failed
    if (refused) return c.json({ error: 'changed_since', message: refused.message }, 409)
    return c.json({})
  })
}
