import { useState, useSyncExternalStore } from 'react'

/** For so long a ticked task keeps its place: one sees the tick, and no row moves under the finger. */
const STAY_MS = 900

/** The newest ticks by task. Boxes show them before the library has them. */
let ticks: ReadonlyMap<string, { done: boolean }> = new Map()
const listeners = new Set<() => void>()

export function useFreshTicks(): ReadonlyMap<string, { done: boolean }> {
  return useSyncExternalStore(subscribe, () => ticks)
}

/** What the task's box shows: a new tick at once, and else what the library has. */
export function useShowsDone({ id, state }: { id: string; state: string }): boolean {
  return useSyncExternalStore(subscribe, () => ticks.get(id)?.done) ?? state === 'done'
}

/** Shows a tick. Gives the way to end that, at once or once the lists have had their time. */
export function showTick(taskId: string, done: boolean) {
  const tick = { done }
  change((next) => next.set(taskId, tick))
  const end = () => {
    // The box may have been tapped again.
    if (ticks.get(taskId) === tick) endTick(taskId)
  }
  return { takeBack: end, settle: () => void setTimeout(end, STAY_MS) }
}

export function endTick(taskId: string): void {
  change((next) => next.delete(taskId))
}

/** What a list reads, while the person ticks as it was before. */
export function useHeldWhileTicking<Value>(value: Value): Value {
  const isTicking = useSyncExternalStore(subscribe, () => ticks.size > 0)
  const [held, setHeld] = useState<{ value: Value } | null>(null)
  if (isTicking && held === null) setHeld({ value })
  if (!isTicking && held !== null) setHeld(null)
  return held === null ? value : held.value
}

function change(edit: (next: Map<string, { done: boolean }>) => void): void {
  const next = new Map(ticks)
  edit(next)
  ticks = next
  for (const listener of [...listeners]) listener()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
