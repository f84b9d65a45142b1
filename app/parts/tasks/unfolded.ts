import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { toggled } from '@fendles/core/values/toggled'
import { useSyncExternalStore } from 'react'

// What is expanded in lists of tasks: ids of sections, and of tasks whose checklist is open. Forgotten when the app
// closes.

// The section "Done today" is open at first.
const unfolded = createObservableValue<ReadonlySet<string>>(new Set(['done']))
const unfoldedBefore = new Set<string>()

export function useUnfolded(): ReadonlySet<string> {
  return useSyncExternalStore(unfolded.subscribe, unfolded.get)
}

/** For a single row, so that others don't render again. */
export function useIsUnfolded(id: string): boolean {
  return useSyncExternalStore(unfolded.subscribe, () => unfolded.get().has(id))
}

export function toggleUnfolded(id: string): void {
  unfolded.set(toggled(unfolded.get(), id))
}

export function unfold(id: string): void {
  unfolded.set(new Set(unfolded.get()).add(id))
}

/** Expands a checklist or section, but only once, so that it stays collapsed if the person collapses it. */
export function unfoldOnce(id: string): void {
  if (unfoldedBefore.has(id)) return
  unfoldedBefore.add(id)
  unfold(id)
}
