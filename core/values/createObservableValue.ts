import { createListeners } from './createListeners'

/**
 * A value that others read and watch. In a component:
 *
 *     useSyncExternalStore(value.subscribe, value.get)
 */
export function createObservableValue<Value>(first: Value) {
  const listeners = createListeners()
  let value = first

  return {
    get: (): Value => value,
    subscribe: listeners.subscribe,

    set(next: Value): void {
      if (Object.is(next, value)) return
      value = next
      listeners.tell()
    },
  }
}
