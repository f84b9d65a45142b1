import type { FlushOutcome } from '../library/phoneSessionDeps'

type SharedSteps = {
  /** Throws if the server doesn't respond. Not needed right after another successful request. */
  reachServer?(): Promise<void>
  countPendingOps(): Promise<number>
  pushPendingOps(): Promise<FlushOutcome>
  /** `count` is 0 if the changes couldn't be counted. */
  onFlushStart?(count: number): void
  onFlushEnd?(): void
}

type EndingSteps = {
  signOut(): Promise<unknown>
  reopenIfSignedIn(): Promise<void>
  isSignedIn(): boolean
}

type SignOutSteps = SharedSteps &
  EndingSteps & {
    /** Closes the library, and clears what features keep in memory. */
    clearSessionState(): Promise<void>
  }

export type FinalSteps = EndingSteps & { clearLocalDatabase(): Promise<void> }

export type ClearSteps = SharedSteps &
  FinalSteps & {
    confirmDiscard(count: number, outcome: FlushOutcome | null): Promise<boolean>
  }

export class SignOutStoppedError extends Error {
  override name = 'SignOutStoppedError'

  constructor(
    /** What failed: reaching the server, clearing the library, or signing out. */
    readonly step: 'server' | 'library' | 'sign_in',
    override readonly cause: unknown,
    readonly signedIn: boolean,
  ) {
    super(cause instanceof Error ? cause.message : String(cause))
  }
}

/** The library stays on the phone. */
export async function runSignOut(steps: SignOutSteps): Promise<void> {
  // A sign-out needs the server, so this fails early instead of waiting for each step to time out.
  if (steps.reachServer) await orStop('server', steps, steps.reachServer)
  // If counting fails, pending changes are sent anyway.
  const waiting = await steps.countPendingOps().catch(() => null)
  if (waiting !== 0) await push(steps, waiting ?? 0)
  await orStop('library', steps, steps.clearSessionState)
  await orStop('sign_in', steps, steps.signOut)
}

type Cleared = { ok: true; discarded: number } | { ok: false; reason: 'cancelled'; pending: number }

export async function runClearCacheAndSignOut(steps: ClearSteps): Promise<Cleared> {
  let pending = await steps.countPendingOps()
  if (pending > 0) {
    const outcome = await push(steps, pending)
    pending = await steps.countPendingOps()
    if (pending > 0 && !(await steps.confirmDiscard(pending, outcome))) {
      return { ok: false, reason: 'cancelled', pending }
    }
  }
  // Without the server, signing out would fail, but only after the library has been deleted.
  if (steps.reachServer) await orStop('server', steps, steps.reachServer)
  await finalizeLocalSession(steps)
  return { ok: true, discarded: pending }
}

export async function finalizeLocalSession(steps: FinalSteps): Promise<void> {
  await orStop('library', steps, steps.clearLocalDatabase)
  await orStop('sign_in', steps, steps.signOut)
}

async function push(steps: SharedSteps, count: number): Promise<FlushOutcome | null> {
  steps.onFlushStart?.(count)
  try {
    return await steps.pushPendingOps()
  } catch {
    return null
  } finally {
    steps.onFlushEnd?.()
  }
}

async function orStop(
  name: SignOutStoppedError['step'],
  { isSignedIn, reopenIfSignedIn }: EndingSteps,
  step: () => Promise<unknown>,
): Promise<void> {
  try {
    await step()
  } catch (cause) {
    const signedIn = isSignedIn()
    // Not awaited: the library reopens in the background while the person sees the error.
    void reopenIfSignedIn().catch(() => {})
    throw new SignOutStoppedError(name, cause, signedIn)
  }
}
