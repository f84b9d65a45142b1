import { createObservableValue } from '@fendles/core/values/createObservableValue'

/** The day whose page is open. New tasks and events are on this day by default. */
export const dayInFront = createObservableValue<string | null>(null)
