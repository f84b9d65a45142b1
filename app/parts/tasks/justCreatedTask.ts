import type { ThingId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

/** The id of a task that was just created on the current list, which scrolls to it. */
export const justCreatedTask = createWatchedValue<ThingId | null>(null)
