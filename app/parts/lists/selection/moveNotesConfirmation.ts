import type { FendleScope } from '@fendles/client/reads/fendlePage'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { count } from '@fendles/core/wording/count'

type Move = { tree: FendleTree; noteCount: number; from: FendleScope; to: FendleId }

export function moveNotesConfirmation({ tree, noteCount, from, to }: Move) {
  const pathOf = (id: FendleId) =>
    pathToFendle(tree.byId, id)
      .map(({ name }) => name)
      .join(' › ')
  const source = pathOf(from.fendleId)
  // "Only here" is the name of the filter that hides notes on nested fendles.
  const [scope, left] = from.onlyHere
    ? [`Only here in ${source}`, `${source} itself`]
    : [source, `${source} and the fendles under it`]
  return {
    title: `Move ${count(noteCount, 'note')} from ${scope} to ${pathOf(to)}`,
    body: `They leave ${left}. Fendles outside stay.`,
  }
}
