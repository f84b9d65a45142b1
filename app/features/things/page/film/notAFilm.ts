import type { RemovalWording } from '@fendles/app/parts/things/DeleteThingSheet'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

export function notAFilmWording(name: string): RemovalWording {
  const called = name.trim() ? `“${name.trim()}”` : 'that'
  return {
    question: `Take ${called} out of your library?`,
    commit: 'Take it out',
    did: receipt({ did: `Took ${called} out of your library` }),
    undone: receipt({ did: `${startWithCapital(called)} is back in your library` }),
    failed: failure({ verb: 'take', object: `${called} out`, detail: 'nothing changed' }),
    undoFailed: failure({ verb: 'put', object: `${called} back` }),
  }
}
