import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

/** The day whose page shows. What is new begins on it. */
export const dayInFront = createWatchedValue<string | null>(null)
