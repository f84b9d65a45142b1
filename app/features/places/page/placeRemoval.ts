import type { RemovalWording } from '@fendles/app/parts/things/DeleteThingSheet'
import { lostPlaceWording } from '@fendles/core/events/lostPlaceWording'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

type Uses = { notes: number; events: number }

export function placeRemovalWording(name: string, { notes, events }: Uses): RemovalWording {
  const sentences = [
    'The place is removed from your map.',
    lostPlaceWording(events),
    notes > 0 && `Your ${count(notes, 'note')} about it ${notes === 1 ? 'stays' : 'stay'}.`,
  ]
  return {
    question: `Remove ${name}?`,
    commit: 'Remove',
    consequence: sentences.filter(Boolean).join(' '),
    did: receipt({ did: `Removed “${name}”` }),
    undone: receipt({ did: `“${name}” is back` }),
    failed: failure({ verb: 'remove', object: 'that', detail: 'nothing changed' }),
  }
}
