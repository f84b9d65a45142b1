const holds = new Set<symbol>()
const listeners = new Set<() => void>()

/** No update restarts the app until this is let go, as it would cut off a recording for instance. */
export function holdUpdateRestart(): () => void {
  const hold = Symbol('hold')
  change(() => holds.add(hold))
  return () => change(() => holds.delete(hold))
}

export function isUpdateRestartHeld(): boolean {
  return holds.size > 0
}

export function subscribeUpdateRestartHold(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function change(alter: () => void): void {
  const wasHeld = isUpdateRestartHeld()
  alter()
  if (isUpdateRestartHeld() === wasHeld) return
  for (const listener of [...listeners]) listener()
}
