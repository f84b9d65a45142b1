import type { RecipeActionPayload, RecipeContext } from '../../wire/payloads/recipeAction'
import type { RecipeRecord } from '../records/recordContents'
import { applyToShownVersion } from './applyToShownVersion'
import { isQuestion } from './carryOverProblem'
import { contentOf, type RecordPart, rebaseRecord } from './rebaseRecord'
import { rebaseTasks, type Tasks } from './rebaseTasks'
import { withRecordPart } from './withRecordPart'

type Part = RecipeActionPayload['operations'][number]

export type RecipeNow = {
  context: RecipeContext
  /** Includes deleted records. */
  records: readonly RecipeRecord[]
  /** The tasks that the change affects. */
  tasks: Tasks
}

/**
 * Plans a refused change again for the recipe's current state, which may contain changes by others. Returns null if
 * nothing is left to do.
 */
export function rebaseAction(
  action: RecipeActionPayload,
  current: RecipeNow,
  { newId, at }: { newId: () => string; at: string },
): RecipeActionPayload | null {
  const { operations, taskPreconditions } = rebaseTasks(action, current.tasks)
  let { records } = current
  const parts: Part[] = []
  const write = (part: RecordPart) => {
    for (const rebased of rebaseRecord(part, action, records)) {
      parts.push(rebased)
      records = withRecordPart(records, rebased, at)
    }
  }
  for (const part of operations) {
    if (part.entity !== 'recipe_record') parts.push(part)
    else if (!isOpenQuestion(part)) {
      write(part)
      for (const one of applyToShownVersion(part, records, newId)) write(one)
    }
  }
  if (parts.length === 0) return null
  return {
    ...action,
    recipePrecondition: action.recipePrecondition && current.context,
    taskPreconditions,
    operations: parts.map((part) => ({ ...part, opId: newId(), clientUpdatedAt: at })),
  }
}

/**
 * Whether the record only asks the person about changes that don't fit a new version of the recipe. Such records are
 * left out, because `applyToShownVersion` creates them again if they are still needed.
 */
function isOpenQuestion(part: RecordPart): boolean {
  const content = contentOf(part)
  return content.kind === 'carry_over' && isQuestion(content)
}
