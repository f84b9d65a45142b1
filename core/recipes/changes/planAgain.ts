import type { RecipeActionPayload, RecipeContext } from '../../wire/payloads/recipeAction'
import type { RecipeRecord } from '../records/recordContents'
import { isQuestion } from './carryOverProblem'
import { inVersionShown } from './inVersionShown'
import { contentOf, type RecordPart, recordAgain } from './recordAgain'
import { type Tasks, tasksAgain } from './tasksAgain'
import { withRecordPart } from './withRecordPart'

type Part = RecipeActionPayload['operations'][number]

/** A recipe as it is now, for a change that was planned over an earlier state of it. */
export type RecipeNow = {
  context: RecipeContext
  /** Deleted ones too. */
  records: readonly RecipeRecord[]
  /** Those that the change is about. */
  tasks: Tasks
}

/**
 * A refused change over the recipe as it is now: what the person changed stands, and all else stays as
 * others made it. Null when nothing is left to do.
 */
export function planAgain(
  action: RecipeActionPayload,
  now: RecipeNow,
  { newId, at }: { newId: () => string; at: string },
): RecipeActionPayload | null {
  const { operations, taskPreconditions } = tasksAgain(action, now.tasks)
  let { records } = now
  const parts: Part[] = []
  const write = (part: RecordPart) => {
    for (const again of recordAgain(part, action, records)) {
      parts.push(again)
      records = withRecordPart(records, again, at)
    }
  }
  for (const part of operations) {
    if (part.entity !== 'recipe_record') parts.push(part)
    else if (!asksWhetherItFits(part)) {
      write(part)
      for (const one of inVersionShown(part, records, newId)) write(one)
    }
  }
  if (parts.length === 0) return null
  return {
    ...action,
    recipePrecondition: action.recipePrecondition && now.context,
    taskPreconditions,
    operations: parts.map((part) => ({ ...part, opId: newId(), clientUpdatedAt: at })),
  }
}

/** That is found out anew each time. */
function asksWhetherItFits(part: RecordPart): boolean {
  const content = contentOf(part)
  return content.kind === 'carry_over' && isQuestion(content)
}
