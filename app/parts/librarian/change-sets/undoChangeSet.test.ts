import { getMessageSnapshot, showMessage } from '@fendles/app/base/frame/appMessage'
import { expect, test, vi } from 'vitest'
import { changeSetsApi } from './changeSetsApi'
import { undoChangeSet } from './undoChangeSet'

vi.mock('../librarianReads', () => ({ refreshLibrarian: async () => {} }))
vi.mock('./changeSetsApi', () => ({
  changeSetsApi: { undo: vi.fn(async () => ({ status: 'running', runId: 'run' })) },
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

test('a confirmation that follows doesn’t hide what the undo didn’t bring back', async () => {
  const message = 'This fendle is no longer shared.'
  const partly = [{ actionId: 'merge', message }]
  vi.mocked(changeSetsApi.undo).mockResolvedValueOnce({
    status: 'succeeded',
    undoneCount: 1,
    failed: [],
    partly,
  })
  await undoChangeSet('set')
  showMessage({ kind: 'receipt', text: 'Taken back' })
  expect(getMessageSnapshot()?.text).toBe(message)
})
