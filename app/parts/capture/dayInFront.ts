import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

/** The day whose page is open. New items are created on this day. */
export const dayInFront = createWatchedValue<string | null>(null)
