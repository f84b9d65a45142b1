import { inSavepoint } from '../database/inSavepoint'
import { EventRuleError } from './events/eventRuleError'
import type { WriteContext } from './runWrite'
import { TaskRuleError } from './tasks/taskRuleError'
import { ThingRuleError } from './things/thingRuleError'

const RULES = [EventRuleError, TaskRuleError, ThingRuleError]

/**
 * Applies a change to many items in a single write, because separate writes would refresh all lists each time.
 * Skips items for which a rule forbids the change. Returns the results of the others.
 */
export async function writeEach<Item, Result>(
  ctx: WriteContext,
  items: readonly Item[],
  write: (ctx: WriteContext, item: Item) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = []
  for (const item of items) {
    try {
      results.push(await inSavepoint(ctx.tx, () => write(ctx, item)))
    } catch (error) {
      if (!RULES.some((rule) => error instanceof rule)) throw error
    }
  }
  return results
}
