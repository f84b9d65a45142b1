import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { useState, useSyncExternalStore } from 'react'

/** For so long a ticked task keeps its place: one sees the tick, and no row moves under the finger. */
const STAY_MS = 900

type Tick = { done: boolean; isOver: boolean }

/** The newest ticks by task. Boxes show them before the library has them. */
export const freshTicks = createWatchedValue<ReadonlyMap<string, Tick>>(new Map())

/** What the task's box shows: a new tick at once, and else what the library has. */
export function useShowsDone({ id, state }: { id: string; state: string }): boolean {
  return (
    useSyncExternalStore(freshTicks.subscribe, () => freshTicks.get().get(id)?.done) ??
    state === 'done'
  )
}

/** Shows a tick. Gives the way to end that, at once or once the lists have had their time. */
export function showTick(taskId: ThingId | NoteId, done: boolean) {
  const tick = { done, isOver: false }
  change((next) => next.set(taskId, tick))
  return {
    takeBack() {
      // The box may have been tapped again.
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
 * Lists wait for the last tick of several. A box whose own ended before would show its task as open
 * again.
 */
function endTogether(): void {
  const ticks = [...freshTicks.get().values()]
  if (ticks.length > 0 && ticks.every(({ isOver }) => isOver)) freshTicks.set(new Map())
}

/** What a list reads, while the person ticks as it was before. */
export function useHeldWhileTicking<Value>(value: Value): Value {
  const isTicking = useSyncExternalStore(freshTicks.subscribe, () => freshTicks.get().size > 0)
  const [held, setHeld] = useState<{ value: Value } | null>(null)
  if (isTicking && held === null) setHeld({ value })
  if (!isTicking && held !== null) setHeld(null)
  return held === null ? value : held.value
}

function change(edit: (next: Map<string, Tick>) => void): void {
  const next = new Map(freshTicks.get())
  edit(next)
  freshTicks.set(next)
}
