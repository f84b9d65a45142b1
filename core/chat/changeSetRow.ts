import type { ProposedChanges } from '../wire/chat'
import type { ChangeSetDetail } from '../wire/librarian'
import { count, numberWording } from '../wording/count'

type Input = {
  proposed: ProposedChanges
  /** The current state of these changes on the server. Undefined until it has loaded. */
  detail: ChangeSetDetail | undefined
  /** What this device is currently doing with the changes: "Applying 3 of 8…". */
  doing: string | null
}

/** "Applied", or "Applied 3 of 8" if not all of them were. */
export function partOf(done: string, some: number, all: number): string {
  return some === all ? done : `${done} ${numberWording(some)} of ${numberWording(all)}`
}

export function changeSetRowState({ proposed, detail, doing }: Input) {
  const row = (text: string, can: { review?: boolean; undo?: boolean } = {}) => ({
    detail: text,
    reviewable: can.review ?? false,
    canUndo: can.undo ?? false,
  })
  if (doing) return row(doing)
  const open = (n: number) => row(`${count(n, 'change')} · from your chat`, { review: true })
  if (!detail) return open(proposed.actionCount)
  const withStatus = (status: string) =>
    detail.actions.filter((act) => act.status === status).length
  if (withStatus('proposed') > 0) return open(withStatus('proposed'))
  const applied = withStatus('applied')
  if (applied > 0) return row(partOf('Applied', applied, detail.actions.length), { undo: true })
  if (withStatus('undone') > 0) return row('Undone')
  return row(withStatus('dismissed') > 0 ? 'Dismissed' : 'Nothing left to change')
}
