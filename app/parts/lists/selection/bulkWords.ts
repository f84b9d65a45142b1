import { numberWords } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import type { MessageRequest } from '../../../base/frame/messageRules'

type Words = Pick<MessageRequest, 'kind' | 'text'>

/** What was done to some, as in "Archived 29", and how many others stay as they were. */
export function bulkWords(did: string, counts: { changed: number; unchanged: number }): string {
  const { changed, unchanged } = counts
  const left = numberWords(unchanged)
  if (changed === 0) return receipt({ did: 'Nothing changed', still: `${left} remain selected` })
  return receipt({ did, still: unchanged > 0 ? `${left} unchanged; still selected` : undefined })
}

export function bulkUndoWords(counts: { restored: number; asked: number }): Words {
  const { restored, asked } = counts
  if (restored === 0) {
    return { kind: 'failure', text: failure({ verb: 'restore', object: 'those' }) }
  }
  const left = asked - restored
  const still = left > 0 ? `${numberWords(left)} couldn't be restored` : undefined
  return { kind: 'receipt', text: receipt({ did: `Restored ${numberWords(restored)}`, still }) }
}
