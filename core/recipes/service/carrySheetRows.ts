import type { ComposedRecipe } from '../records/composeRecipe'
import { liveRecordsOf, versionsOf } from '../records/liveRecords'
import type { ChangeTarget, RecipeRecord, RecipeVersion } from '../records/recordContents'
import { carrySummaryOf, isOpen } from './carrySummary'
import { CARRY_WORDING } from './carryWording'
import { linesOf, lineWording } from './recipeLines'

/** A change by the person that didn't fit the recipe's new version, so the app asks about it. */
export type CarryRow = {
  changeId: string
  sentence: string
  reason: string
  /** Null if the change can only be discarded. */
  add: { mode: 'direct' } | LineChoice | null
}

/** The person picks the line of the new version that the change applies to. */
type LineChoice = {
  mode: 'pick'
  question: string
  lines: { id: string; label: string }[]
  canAppend: boolean
}

type Request = {
  records: readonly RecipeRecord[]
  shownVersionId: string
  shown: ComposedRecipe
}

export function carrySheetRows({ records, shownVersionId, shown }: Request): {
  rows: CarryRow[]
  /** The earlier version that the person can go back to, if it still exists. */
  goBackTo: string | null
} {
  const summary = carrySummaryOf(records, shownVersionId)
  const versions = new Map(versionsOf(records).map(({ id, content }) => [id, content]))
  // A line can only have one change, so changed and added lines aren't offered.
  const taken = liveRecordsOf(records, 'personal_change').flatMap(({ content }) =>
    content.sourceRevisionId === shownVersionId && 'id' in content.target ? content.target.id : [],
  )
  const rows = (summary?.entries ?? []).filter(isOpen).map((entry): CarryRow => {
    const { changeId, reason } = entry
    const record = records.find(({ id }) => id === changeId)
    const change = record?.content.kind === 'personal_change' ? record.content : null
    return {
      changeId,
      sentence: change
        ? changeWording(change.target, versions.get(change.sourceRevisionId))
        : 'You changed the recipe.',
      reason: CARRY_WORDING.reasons[reason ?? 'unclear'],
      // A change that was deleted in the meantime can still be described, but not added.
      add: change && record?.deletedAt === null ? waysToAdd(change.target, { shown, taken }) : null,
    }
  })
  const previousVersionId = summary?.previousVersionId ?? null
  return {
    rows,
    goBackTo:
      previousVersionId !== null && versions.has(previousVersionId) ? previousVersionId : null,
  }
}

function waysToAdd(
  target: ChangeTarget,
  { shown, taken }: { shown: ComposedRecipe; taken: readonly string[] },
): CarryRow['add'] {
  if (!('id' in target)) return { mode: 'direct' }
  const lines = linesOf(shown, target.type).flatMap((line) =>
    line.id === null || taken.includes(line.id) ? [] : { id: line.id, label: lineWording(line) },
  )
  const canAppend = target.value !== null
  if (lines.length === 0 && !canAppend) return null
  const question = canAppend ? CARRY_WORDING.pickLine : CARRY_WORDING.pickLineRemove
  return { mode: 'pick', question, lines, canAppend }
}

const ORDERED = {
  ingredient_order: 'ingredients',
  step_order: 'steps',
  equipment_order: 'equipment',
}

function changeWording(target: ChangeTarget, version: RecipeVersion | undefined): string {
  switch (target.type) {
    case 'title':
      return `You called it “${target.value}”.`
    case 'yield':
      if (target.value === null) return 'You took the servings off.'
      return `You made it serve ${target.value}.`
    case 'ingredient_order':
    case 'step_order':
    case 'equipment_order':
      return `You changed the order of the ${ORDERED[target.type]}.`
    default: {
      const before = version && linesOf(version, target.type).find(({ id }) => id === target.id)
      const was = before && `“${lineWording(before)}”`
      if (target.value === null) return `You took off ${was ?? 'a line'}.`
      const is = `“${lineWording(target.value)}”`
      if (!was) return `You added ${is}.`
      return was === is ? `You changed ${was}.` : `You changed ${was} to ${is}.`
    }
  }
}
