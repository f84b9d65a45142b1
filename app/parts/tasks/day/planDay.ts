import type { MovableTask } from './taskDayActions'

type OpenSheet = (task: MovableTask) => void

let openSheet: OpenSheet | null = null

/** Opens a sheet above the current screen, in which the person can change a task's due date. */
export function planDay(task: MovableTask): void {
  openSheet?.(task)
}

export function hostDayPlans(open: OpenSheet): () => void {
  openSheet = open
  return () => {
    if (openSheet === open) openSheet = null
  }
}
