import { isSameValue } from '../../values/isSameValue'
import type { RecipeActionPayload, RecipeContext } from '../../wire/payloads/recipeAction'

/**
 * Whether a correction still fits if the recipe's source was read again in the meantime. It doesn't
 * if another device has also corrected the recipe, or switched to another old version. A `selection`
 * record says which version is shown. `expected` is the recipe that the correction was based on.
 */
export function canMoveToNewReading(
  { operations }: RecipeActionPayload,
  expected: RecipeContext,
  current: RecipeContext,
): boolean {
  const isCorrection = operations.every(({ payload }) => {
    const kind = 'content' in payload ? payload.content.kind : ''
    return kind === 'personal_change' || kind === 'selection'
  })
  const oldVersions = ofKinds(expected, 'source_revision', 'legacy_revision')
  const isOldVersion = (versionId: unknown) => oldVersions.some(({ id }) => id === versionId)
  const before = ofKinds(expected, 'personal_change', 'legacy_change')
  const after = ofKinds(current, 'personal_change', 'legacy_change')
  const isUnchanged = (one: ContextRecord) =>
    current.records.some((record) => isSameValue(record, one))
  // If the recipe is the person's own text, the server may have updated the version itself.
  const isKept = ({ id }: ContextRecord) =>
    current.records.some((record) => record.id === id && !record.deleted)
  const isCarriedOver = ({ content, deleted }: ContextRecord) =>
    !deleted && before.some((one) => isSameValue(one.content.target, content.target))
  const selectedIds = ofKinds(expected, 'selection').map(({ content }) => content.sourceRevisionId)
  const toOldVersions = after.filter(({ content }) => isOldVersion(content.sourceRevisionId))
  const toNewVersions = after.filter(({ content }) => !isOldVersion(content.sourceRevisionId))
  return (
    isCorrection &&
    oldVersions.every(isKept) &&
    before.every(isUnchanged) &&
    toOldVersions.length === before.length &&
    toNewVersions.every(isCarriedOver) &&
    ofKinds(current, 'selection').every(
      ({ content: { sourceRevisionId: id } }) => !isOldVersion(id) || selectedIds.includes(id),
    )
  )
}

type ContextRecord = RecipeContext['records'][number]

function ofKinds({ records }: RecipeContext, ...kinds: string[]): ContextRecord[] {
  return records.filter(({ content }) => kinds.includes(content.kind))
}
