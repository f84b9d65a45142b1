import { useSyncExternalStore } from 'react'

// What the person has unfolded on lists of tasks, until the app is closed: checklists by their
// task's id, and the folds that lists have of their own.

let unfolded: ReadonlySet<string> = new Set(['done'])
const begun = new Set<string>()
const listeners = new Set<() => void>()

export function useUnfolded(): ReadonlySet<string> {
  return useSyncExternalStore(subscribe, () => unfolded)
}

/** For one row: the others don't draw again with it. */
export function useIsUnfolded(id: string): boolean {
  return useSyncExternalStore(subscribe, () => unfolded.has(id))
}

export function toggleUnfolded(id: string): void {
  const next = new Set(unfolded)
  if (!next.delete(id)) next.add(id)
  change(next)
}

export function unfold(id: string): void {
  change(new Set(unfolded).add(id))
}

/** Only the first time: what the person folds afterwards stays folded. */
export function unfoldAtFirst(id: string): void {
  if (begun.has(id)) return
  begun.add(id)
  unfold(id)
}

function change(next: ReadonlySet<string>): void {
  unfolded = next
  for (const listener of [...listeners]) listener()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
