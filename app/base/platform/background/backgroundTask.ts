import type { BackgroundTasks } from './backgroundTaskPort'

/** Null, because features only need background work on iPhones (`backgroundTask.ios.ts`). */
export const backgroundTasks: BackgroundTasks | null = null
