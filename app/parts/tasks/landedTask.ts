import type { ThingId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

/** The id of a new task that belongs into the list in front. That list brings it into view. */
export const landedTask = createWatchedValue<ThingId | null>(null)
