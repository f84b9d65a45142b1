import type { DatedTask } from './taskDayActions'

type OpenSheet = (task: DatedTask) => void

let openSheet: OpenSheet | null = null

/** Asks for the day of a task, over whatever screen shows it, and moves it there. */
export function planDay(task: DatedTask): void {
  openSheet?.(task)
}

/** Gives the way to stop. */
export function hostDayPlans(open: OpenSheet): () => void {
  openSheet = open
  return () => {
    if (openSheet === open) openSheet = null
  }
}
