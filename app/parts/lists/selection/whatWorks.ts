import { appLog } from '@fendles/app/base/frame/appLog'
import { TaskRuleError } from '@fendles/client/writes/tasks/taskRuleError'
import { ThingRuleError } from '@fendles/client/writes/things/thingRuleError'

/** Goes on after what fails. Who asked sees by what is missing how many did. */
export async function whatWorks<Item, Result>(
  items: readonly Item[],
  run: (item: Item) => Promise<Result[]>,
): Promise<Result[]> {
  const results: Result[] = []
  for (const item of items) {
    try {
      results.push(...(await run(item)))
    } catch (error) {
      const isRefused = error instanceof TaskRuleError || error instanceof ThingRuleError
      if (!isRefused) appLog.error('bulk_change_failed', { cause: String(error) })
    }
  }
  return results
}
