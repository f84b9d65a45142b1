import type { MessageRequest } from '@fendles/app/base/frame/messageRules'
import { numberWording } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import type { Selection } from '@fendles/design/selection/useSelectionMode'

type Wording = Pick<MessageRequest, 'kind' | 'text'>

type Selected = Pick<Selection, 'count' | 'hiddenCount'>

/** "3 SELECTED, 2 NOT SHOWN" */
export function selectedWording({ count, hiddenCount }: Selected): string {
  const hidden = hiddenCount > 0 ? `, ${numberWording(hiddenCount)} NOT SHOWN` : ''
  return `${numberWording(count)} SELECTED${hidden}`
}

/** Begins the question before selected rows are deleted if the person doesn't see all of them. */
export function hiddenWording({ hiddenCount }: Pick<Selected, 'hiddenCount'>): string | null {
  if (hiddenCount === 0) return null
  const are = hiddenCount === 1 ? 'isn’t' : 'aren’t'
  return `${numberWording(hiddenCount)} of the selected items ${are} shown in this list.`
}

/** "Archived 29 · 1 unchanged; still selected" */
export function bulkWording(did: string, counts: { changed: number; unchanged: number }): string {
  const { changed, unchanged } = counts
  const left = numberWording(unchanged)
  if (changed === 0) return receipt({ did: 'Nothing changed', detail: `${left} remain selected` })
  return receipt({ did, detail: unchanged > 0 ? `${left} unchanged; still selected` : undefined })
}

export function bulkUndoWording(counts: { restored: number; total: number }): Wording {
  const { restored, total } = counts
  if (restored === 0) {
    return { kind: 'failure', text: failure({ verb: 'restore', object: 'those' }) }
  }
  const left = total - restored
  const detail = left > 0 ? `${numberWording(left)} couldn't be restored` : undefined
  return {
    kind: 'receipt',
    text: receipt({ did: `Restored ${numberWording(restored)}`, detail }),
  }
}
