import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { invitationsSchema } from '@fendles/core/wire/sharing'
import { expect, onTestFinished, test } from 'vitest'
import { saveManyNotes } from '../operations/testManyNotes'
import { transaction } from '../storage/database'
import { startTestServer } from '../testServer'
import { saveShare, sharesWhere } from './shares'
import { openSharers } from './testSharers'

test('handles thousands of invitations from a stranger without blocking other requests', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { nora: stranger, elias, mia: friend } = await openSharers(server)
  const { db } = server.context
  await friend.share({ kind: 'note', id: await friend.note('Soup') }, elias)
  const [share] = sharesWhere(db, Sql`TRUE`)
  if (!share) throw new Error('Nothing is shared.')
  const noteIds = saveManyNotes(stranger.rows, stranger.inboxId, 5000)
  transaction(db, () => {
    for (const target of noteIds) {
      saveShare(db, { ...share, id: newId(), account: stranger.userId, target })
    }
  })
  const owners = new Set<string>()
  const longest = await longestWait(() =>
    Promise.all(
      Array.from({ length: 10 }, async () => {
        const answer = await elias.ask(paths.sharing.invitations)
        const { notes } = invitationsSchema.parse(await answer.json())
        for (const { owner } of notes) owners.add(owner.id)
      }),
    ),
  )
  // Usually takes a quarter of this.
  expect(longest).toBeLessThan(400)
  expect(owners).toEqual(new Set([stranger.userId, friend.userId]))
})
