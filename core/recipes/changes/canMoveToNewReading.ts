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
  const isSeenVersion = (versionId: unknown) => seenVersions.some(({ id }) => id === versionId)
  const before = ofKinds(seen, 'personal_change', 'legacy_change')
  const after = ofKinds(current, 'personal_change', 'legacy_change')
  const isUnchanged = (one: ContextRecord) =>
    current.records.some((now) => recipeValuesEqual(now, one))
  const isCarriedOver = ({ content, deleted }: ContextRecord) =>
    !deleted && before.some((one) => recipeValuesEqual(one.content.target, content.target))
  const shown = ofKinds(seen, 'selection').map(({ content }) => content.sourceRevisionId)
  const toSeenVersions = after.filter(({ content }) => isSeenVersion(content.sourceRevisionId))
  const toNewVersions = after.filter(({ content }) => !isSeenVersion(content.sourceRevisionId))
  return (
    isCorrection &&
    [...seenVersions, ...before].every(isUnchanged) &&
    toSeenVersions.length === before.length &&
    toNewVersions.every(isCarriedOver) &&
    ofKinds(current, 'selection').every(
      ({ content: { sourceRevisionId: id } }) => !isSeenVersion(id) || shown.includes(id),
    )
  )
}

type ContextRecord = RecipeContext['records'][number]

function ofKinds({ records }: RecipeContext, ...kinds: string[]): ContextRecord[] {
  return records.filter(({ content }) => kinds.includes(content.kind))
}
