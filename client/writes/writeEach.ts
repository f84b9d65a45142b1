import { Sql } from '@fendles/core/schema/sql'
import { EventRuleError } from './events/eventRuleError'
import type { WriteContext } from './runWrite'
import { TaskRuleError } from './tasks/taskRuleError'
import { ThingRuleError } from './things/thingRuleError'

const RULES = [EventRuleError, TaskRuleError, ThingRuleError]

/**
 * The same change to many things in one write: as many writes would each have all lists read again.
 * What a rule refuses is left as it was, and the others change. Gives what came of those.
 */
export async function writeEach<Item, Result>(
  ctx: WriteContext,
  items: readonly Item[],
  write: (ctx: WriteContext, item: Item) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = []
  for (const item of items) {
    await ctx.tx.execute(Sql`SAVEPOINT each_item`)
    try {
      results.push(await write(ctx, item))
    } catch (error) {
      if (!RULES.some((rule) => error instanceof rule)) throw error
      await ctx.tx.execute(Sql`ROLLBACK TO each_item`)
    }
    await ctx.tx.execute(Sql`RELEASE each_item`)
  }
  return results
}
