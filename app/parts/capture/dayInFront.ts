import { createObservableValue } from '@fendles/core/values/createObservableValue'

/** The day whose page is open. New tasks and events are created on this day. */
export const dayInFront = createObservableValue<string | null>(null)
