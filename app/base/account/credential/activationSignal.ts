type Ports = {
  /** "active" while the app is in the foreground. */
  currentState(): string
  subscribe(listener: (state: string) => void): void
}

export type ActivationSignal = ReturnType<typeof createActivationSignal>

/** Counts how often the app came to the foreground, so that work can wait for the next time. */
export function createActivationSignal({ currentState, subscribe }: Ports) {
  let count = 0
  let state = currentState()
  let waiters: { seen: number; wake(): void }[] = []

  subscribe((next) => {
    const cameBack = next === 'active' && state !== 'active'
    state = next
    if (!cameBack) return
    count += 1
    const woken = waiters.filter(({ seen }) => seen < count)
    waiters = waiters.filter(({ seen }) => seen >= count)
    for (const { wake } of woken) wake()
  })

  return {
    count: () => count,
    isActive: () => state === 'active',
    /** Waits until the count is greater than `seen`. */
    after: (seen: number): Promise<void> =>
      count > seen ? Promise.resolve() : new Promise((wake) => waiters.push({ seen, wake })),
  }
}
