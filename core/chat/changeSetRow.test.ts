import { expect, test } from 'vitest'
import type { ChangeSetDetail } from '../wire/librarian'
import { changeSetRowState } from './changeSetRow'

test.each([
  [['applied', 'applied'], 'Applied', true],
  [['applied', 'dismissed', 'dismissed'], 'Applied 1 of 3', true],
  [['undone', 'dismissed'], 'Undone', false],
  [['dismissed', 'declined'], 'Dismissed', false],
])('summarizes changes with the statuses %j as "%s"', (statuses, wording, canUndo) => {
  const actions = statuses.map((status) => ({ status }))
  const row = changeSetRowState({
    proposed: { changeSetId: '1', title: '', actionCount: 3 },
    detail: { actions } as ChangeSetDetail,
    doing: null,
  })
  expect([row.detail, row.canUndo]).toEqual([wording, canUndo])
})
