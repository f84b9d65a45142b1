import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { useState, useSyncExternalStore } from 'react'

/**
 * A ticked task stays in its place at least this long, so that the tick is visible and no row moves under the finger.
 */
const STAY_MS = 900

type Tick = { done: boolean; isOver: boolean }

/** Recent ticks by the id of their task or note, shown before the library has been updated. */
export const freshTicks = createObservableValue<ReadonlyMap<string, Tick>>(new Map())

export function useShowsDone({ id, state }: { id: string; state: string }): boolean {
  return (
    useSyncExternalStore(freshTicks.subscribe, () => freshTicks.get().get(id)?.done) ??
    state === 'done'
  )
}

/** Shows a tick before it is saved. `takeBack` removes it immediately, `settle` after a moment. */
export function showTick(taskId: ThingId | NoteId, done: boolean) {
  const tick = { done, isOver: false }
  change((next) => next.set(taskId, tick))
  return {
    takeBack() {
      // If the box was tapped again, keep the newer tick.
      if (freshTicks.get().get(taskId) === tick) endTick(taskId)
    },
    settle: () =>
      void setTimeout(() => {
        tick.isOver = true
        endTogether()
      }, STAY_MS),
  }
}

export function endTick(taskId: ThingId | NoteId): void {
  change((next) => next.delete(taskId))
  endTogether()
}

/**
 * Removes all ticks together. Lists are frozen until the last tick is gone, so a task would look
 * open again if its tick were removed earlier.
 */
function endTogether(): void {
  const ticks = [...freshTicks.get().values()]
  if (ticks.length > 0 && ticks.every(({ isOver }) => isOver)) freshTicks.set(new Map())
}

/** Returns the previous value while the person is ticking tasks, so that lists don't change. */
export function useHeldWhileTicking<Value>(value: Value): Value {
  const isTicking = useSyncExternalStore(freshTicks.subscribe, () => freshTicks.get().size > 0)
  const [frozen, setFrozen] = useState<{ value: Value } | null>(null)
  if (isTicking && frozen === null) setFrozen({ value })
  if (!isTicking && frozen !== null) setFrozen(null)
  return frozen === null ? value : frozen.value
}

function change(edit: (next: Map<string, Tick>) => void): void {
  const next = new Map(freshTicks.get())
  edit(next)
  freshTicks.set(next)
}
