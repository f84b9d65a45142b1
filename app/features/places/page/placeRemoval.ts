import type { RemovalWording } from '@fendles/app/parts/things/DeleteThingSheet'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

export function placeRemovalWording(name: string, notes: number): RemovalWording {
  const kept = `Your ${count(notes, 'note')} about it ${notes === 1 ? 'stays' : 'stay'}.`
  return {
    question: `Remove ${name}?`,
    commit: 'Remove',
    consequence: `The place is removed from your map.${notes === 0 ? '' : ` ${kept}`}`,
    did: receipt({ did: `Removed “${name}”` }),
    undone: receipt({ did: `“${name}” is back` }),
    failed: failure({ verb: 'remove', object: 'that', detail: 'nothing changed' }),
  }
}
