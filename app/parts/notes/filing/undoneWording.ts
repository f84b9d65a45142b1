import type { FendleMoveUndo } from '@fendles/client/writes/notes/undoFendleMove'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

export function undoneWording(undo: FendleMoveUndo): { kind: 'receipt' | 'failure'; text: string } {
  switch (undo.outcome) {
    case 'cancelled':
      return { kind: 'receipt', text: receipt({ did: 'Move undone' }) }
    case 'compensating':
      return { kind: 'receipt', text: receipt({ did: 'Move undone', detail: 'not sent yet' }) }
    case 'nothing-to-undo':
      if (undo.reason === 'no-record') {
        return { kind: 'receipt', text: receipt({ did: 'Nothing to undo' }) }
      }
      return {
        kind: 'failure',
        text: failure({ verb: 'undo', object: 'this move', detail: 'too late' }),
      }
  }
}
