import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import { openTestAccount } from '../../operations/testAccount'
import { startTestServer } from '../../testServer'
import type { ProposedAct } from './proposedAct'

test('nobody waits while thousands of notes are proposed to move, nor while that is read', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { userId: account, ask } = await openTestAccount(server)
  const itemIds: NoteId[] = Array.from({ length: 20_000 }, () => newId())
  const made = { fendleKey: newId(), name: 'All', description: null }
  const acts: ProposedAct[] = [
    { opType: 'file_cluster', payload: { ...made, itemIds, unfileFromOthers: true } },
  ]
  const proposal = { account, source: 'rebuild', title: 'New shape', acts } as const
  const propose = () => server.context.librarian.proposeActs(proposal)
  expect(await longestWait(propose)).toBeLessThan(100)
  const read = () => ask(paths.librarian.changeSets)
  expect(await longestWait(read)).toBeLessThan(100)
})
