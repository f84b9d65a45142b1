import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { longestWait, processorTime } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test } from 'vitest'
import { openTestAccount } from '../../operations/testAccount'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import { startTestServer } from '../../testServer'
import { openProposals } from './openProposals'
import type { ProposedAct } from './proposedAct'

test('suggests moving thousands of notes without blocking other requests', async () => {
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

test('searches thousands of change sets for open suggestions quickly', async () => {
  const server = await startTestServer()
  onTestFinished(server.stop)
  const { rows } = await openTestAccount(server)
  const created_at = new Date().toISOString()
  const sets = Array.from({ length: 5000 }, () => newId())
  rows.saveAll(
    change_sets,
    sets.map((id) => ({ id, source: 'pass', created_at })),
  )
  const act = { position: 0, op_type: 'move_item', payload: '{}', seen: '{}', status: 'proposed' }
  rows.saveAll(
    librarian_acts,
    sets.map((id) => ({ ...act, id: newId(), change_set_id: id, created_at })),
  )
  const time = processorTime(() => expect(openProposals(rows, 'rebuild')).toEqual([]))
  // Usually takes 10 ms, but far more than 100 ms if SQLite reads all change sets for every act.
  expect(time).toBeLessThan(100)
})
