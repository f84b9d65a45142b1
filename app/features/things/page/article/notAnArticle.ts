import type { ArticleAttributes } from '@fendles/app/parts/things/articleByline'
import type { RemovalWording } from '@fendles/app/parts/things/DeleteThingSheet'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'

type Mistaken = { name: string; subtype: ArticleAttributes['subtype']; notes: number }

type Wording = RemovalWording & {
  /** The label in the menu. */
  row: string
}

export function notAnArticleWording({ name, subtype, notes }: Mistaken): Wording {
  const noun = subtype === 'paper' ? 'paper' : 'article'
  const title = name.trim()
  const kept = notes === 1 ? 'its note is kept' : `its ${count(notes, 'note')} are kept`
  return {
    row: noun === 'paper' ? 'Not a paper' : 'Not an article',
    question: title ? `Remove the ${noun} “${title}”?` : `Remove this ${noun}?`,
    commit: 'Remove',
    did: receipt({ did: `Removed the ${noun}`, detail: notes === 0 ? undefined : kept }),
    undone: receipt({ did: `The ${noun} is back` }),
    failed: failure({ verb: 'remove', object: `the ${noun}`, detail: 'nothing changed' }),
    undoFailed: failure({ verb: 'put', object: `the ${noun} back` }),
  }
}
