type Ports = {
  currentState(): string
  subscribe(listener: (state: string) => void): void
}

export type ActivationSignal = ReturnType<typeof createActivationSignal>

/** Lets work wait until the app returns to the foreground. */
export function createActivationSignal({ currentState, subscribe }: Ports) {
  let count = 0
  let state = currentState()
  const waiters: (() => void)[] = []

  subscribe((next) => {
    const cameBack = next === 'active' && state !== 'active'
    state = next
    if (!cameBack) return
    count += 1
    for (const wake of waiters.splice(0)) wake()
  })

  return {
    count: () => count,
    isActive: () => state === 'active',
    /** Resolves at once if the app has returned since `count` was `lastCount`. */
    after: (lastCount: number): Promise<void> =>
      count > lastCount ? Promise.resolve() : new Promise((wake) => waiters.push(wake)),
  }
}
