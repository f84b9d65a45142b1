import { expect, test, vi } from 'vitest'
import { undoChangeSet } from './undoChangeSet'

vi.mock('../librarianReads', () => ({ refreshLibrarian: async () => {} }))
vi.mock('./changeSetsApi', () => ({
  changeSetsApi: { undo: async () => ({ status: 'running', runId: 'run' }) },
}))
vi.mock('../runs/agentRunsApi', () => ({
  agentRunsApi: { read: async () => ({ status: 'failed', finishedAt: '2026-01-01', summary: {} }) },
}))

test('undoing a change set fails if the server gave up, even if it reports no failed acts', async () => {
  vi.useFakeTimers()
  const undoing = expect(undoChangeSet('set')).rejects.toThrow()
  await vi.runAllTimersAsync()
  await undoing
  vi.useRealTimers()
})
