import { openTestLibrary, TEST_USER } from '@fendles/client/database/testLibrary'
import { addRows, fendleRow } from '@fendles/client/database/testRows'
import { idFrom } from '@fendles/core/ids/recordId'
import { NO_FACTS } from '@fendles/core/librarian/describeAct'
import { fendles } from '@fendles/core/schema/fendleTables'
import { share_people } from '@fendles/core/schema/sharingTables'
import { showAlert } from '@fendles/design/menus/showAlert'
import { expect, test, vi } from 'vitest'
import { applyActs } from './applyActs'
import { changeSetsApi } from './changeSetsApi'

const db = await openTestLibrary()

vi.mock('@fendles/design/menus/showAlert', () => ({ showAlert: vi.fn() }))
vi.mock('@fendles/app/base/library/phoneClient', () => ({
  phoneClient: () => ({ db, userId: TEST_USER }),
  requireSameAccount: () => {},
}))
vi.mock('@fendles/app/base/library/refreshClient', () => ({
  refreshClient: async () => ({ kind: 'updated' }),
}))
vi.mock('../librarianReads', () => ({ LIBRARIAN_KEY: 'librarian', refreshLibrarian: vi.fn() }))
vi.mock('./changeSetsApi', () => ({ changeSetsApi: { read: vi.fn(), apply: vi.fn() } }))

test('asks before merging a fendle that others would lose, and applies nothing if the person declines', async () => {
  await addRows(db, fendles, [fendleRow({ id: 'exams' }), fendleRow({ id: 'algebra' })])
  await addRows(db, share_people, [
    { id: 'exams/tom', fendle_id: 'exams', user_id: 'tom', name: 'Tom', role: 'editor' },
  ])
  const into = { id: idFrom('algebra'), name: 'Algebra', path: 'Algebra' }
  const merge = {
    id: 'merge',
    opType: 'merge_categories',
    summary: '',
    facts: { ...NO_FACTS, name: 'Exams', to: [into] },
    rationale: null,
    payload: null,
    status: 'proposed' as const,
    targetItemId: null,
    targetCategoryId: 'exams',
  }
  const changeSet = { id: 'set', source: 'chat', title: null, shape: null, accepted: [] }
  vi.mocked(changeSetsApi.read).mockResolvedValue({
    changeSet: { ...changeSet, status: 'open' },
    actions: [merge],
  })
  vi.mocked(showAlert).mockImplementation(({ buttons }) => buttons?.[0]?.onPress?.())

  const { title } = await applyActs({ changeSetId: 'set', actionIds: ['merge'] })
  expect(title).toBe('Nothing was changed.')
  expect(showAlert).toHaveBeenCalledWith(
    expect.objectContaining({
      title: 'Merge Exams into Algebra?',
      message: 'Tom will lose this fendle and its 0 notes.',
    }),
  )
  expect(changeSetsApi.apply).not.toHaveBeenCalled()
})
