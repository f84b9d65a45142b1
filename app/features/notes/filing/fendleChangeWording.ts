import type { FendleMoveUndo } from '@fendles/client/writes/notes/undoFendleMove'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

/** Takes the names of the fendles that a note has come onto and those it has left. */
export function fendleChangeWording(added: readonly string[], removed: readonly string[]): string {
  const [to] = added
  const [from] = removed
  if (added.length > 1 || removed.length > 1) return receipt({ did: 'Fendles updated' })
  if (to !== undefined) return receipt({ did: from === undefined ? 'Added' : 'Moved', to })
  return receipt({ did: from === undefined ? 'Fendles updated' : `Removed from ${from}` })
}

export function undoneWording(undo: FendleMoveUndo): { kind: 'receipt' | 'failure'; text: string } {
  switch (undo.outcome) {
    case 'cancelled':
      return { kind: 'receipt', text: receipt({ did: 'Move undone' }) }
    case 'compensating':
      return { kind: 'receipt', text: receipt({ did: 'Move undone', still: 'not sent yet' }) }
    case 'nothing-to-undo':
      if (undo.reason === 'no-record') {
        return { kind: 'receipt', text: receipt({ did: 'Nothing to undo' }) }
      }
      return {
        kind: 'failure',
        text: failure({ verb: 'undo', object: 'this move', still: 'too late' }),
      }
  }
}
