import type { RecipeActionPayload, RecipeContext } from '../../wire/payloads/recipeAction'
import { recipeValuesEqual } from '../records/recipeValuesEqual'

/**
 * Whether a correction can be moved to a newer reading of the recipe. It can if only the source was read again since
 * and nobody changed the recipe.
 */
export function canMoveToNewReading(
  { operations }: RecipeActionPayload,
  seen: RecipeContext,
  current: RecipeContext,
): boolean {
  const isCorrection = operations.every(({ payload }) => {
    const kind = 'content' in payload ? payload.content.kind : ''
    return kind === 'personal_change' || kind === 'selection'
  })
  const seenVersions = ofKinds(seen, 'source_revision', 'legacy_revision')
  const isKnown = (versionId: unknown) => seenVersions.some(({ id }) => id === versionId)
  const before = ofKinds(seen, 'personal_change', 'legacy_change')
  const after = ofKinds(current, 'personal_change', 'legacy_change')
  const isSame = (one: SeenRecord) => current.records.some((now) => recipeValuesEqual(now, one))
  const isCarried = ({ content, deleted }: SeenRecord) =>
    !deleted && before.some((one) => recipeValuesEqual(one.content.target, content.target))
  const shown = ofKinds(seen, 'selection').map(({ content }) => content.sourceRevisionId)
  const made = after.filter(({ content }) => isKnown(content.sourceRevisionId))
  const carried = after.filter(({ content }) => !isKnown(content.sourceRevisionId))
  return (
    isCorrection &&
    [...seenVersions, ...before].every(isSame) &&
    made.length === before.length &&
    carried.every(isCarried) &&
    ofKinds(current, 'selection').every(
      ({ content: { sourceRevisionId: id } }) => !isKnown(id) || shown.includes(id),
    )
  )
}

type SeenRecord = RecipeContext['records'][number]

function ofKinds({ records }: RecipeContext, ...kinds: string[]): SeenRecord[] {
  return records.filter(({ content }) => kinds.includes(content.kind))
}
