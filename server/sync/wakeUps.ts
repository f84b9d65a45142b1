import type { AccountId } from '@fendles/core/ids/recordId'
import { createListeners } from '@fendles/core/values/createListeners'

export type WakeUps = ReturnType<typeof createWakeUps>

/** Tells a person's open sync streams that there is something new to send. */
export function createWakeUps() {
  const people = new Map<string, { count: number; streams: Set<() => void> }>()
  const listeners = createListeners<[userId: AccountId]>()

  function personOf(userId: AccountId) {
    const person = people.get(userId) ?? { count: 0, streams: new Set() }
    people.set(userId, person)
    return person
  }

  return {
    wake(userId: AccountId): void {
      const person = personOf(userId)
      person.count++
      for (const stream of person.streams) stream()
      listeners.tell(userId)
    },
    subscribe: listeners.subscribe,
    count: (userId: AccountId): number => personOf(userId).count,
    /** Waits for a wake-up, unless there was one since the caller read `countBefore`. */
    wait(
      userId: AccountId,
      countBefore: number,
      milliseconds: number,
      gone: AbortSignal,
    ): Promise<void> {
      const { count, streams } = personOf(userId)
      if (count > countBefore || gone.aborted) return Promise.resolve()
      return new Promise((resolve) => {
        const done = () => {
          streams.delete(done)
          clearTimeout(timer)
          gone.removeEventListener('abort', done)
          resolve()
        }
        const timer = setTimeout(done, milliseconds)
        gone.addEventListener('abort', done)
        streams.add(done)
      })
    },
  }
}
