import type { ThingId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'

/** The id of a task that was just created on the current list, which scrolls to it. */
export const justCreatedTask = createObservableValue<ThingId | null>(null)
