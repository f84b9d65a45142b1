import type { FlushOutcome } from '../library/phoneSessionDeps'

type SharedSteps = {
  countPendingOps(): Promise<number>
  pushPendingOps(): Promise<FlushOutcome>
  /** Around the sending, with the number of changes that wait. */
  onFlushStart?(count: number): void
  onFlushEnd?(): void
}

type EndingSteps = {
  /** Ends the sign-in. */
  signOut(): Promise<unknown>
  /** Hears that the sign-out stopped halfway. */
  stillSignedIn(): Promise<void>
  isSignedIn(): boolean
}

type SignOutSteps = SharedSteps &
  EndingSteps & {
    /** Fails when the server doesn't answer. For whoever hasn't just heard from it. */
    reachServer?(): Promise<void>
    clearSessionState(): Promise<void>
  }

export type FinalSteps = EndingSteps & { clearLocalDatabase(): Promise<void> }

export type ClearSteps = SharedSteps &
  FinalSteps & {
    /** Asks whether what couldn't be sent may be deleted. */
    confirmDiscard(count: number, outcome: FlushOutcome | null): Promise<boolean>
  }

/** A step that must not fail in silence did. The steps after it were not taken. */
export class SignOutStoppedError extends Error {
  override name = 'SignOutStoppedError'

  constructor(
    readonly step: 'library' | 'sign_in',
    override readonly cause: unknown,
    readonly signedIn: boolean,
  ) {
    super(cause instanceof Error ? cause.message : String(cause))
  }
}

/** Sends what waits, closes the library and signs out. The library stays on the phone. */
export async function runSignOut(steps: SignOutSteps): Promise<void> {
  // Without an answer nobody can sign out, and the person would wait for each step to find that.
  if (steps.reachServer) await orStop('sign_in', steps, steps.reachServer)
  // A count that fails is no reason to leave changes behind.
  const waiting = await steps.countPendingOps().catch(() => null)
  if (waiting !== 0) await push(steps, waiting ?? 0)
  await orStop('library', steps, steps.clearSessionState)
  await orStop('sign_in', steps, steps.signOut)
}

type Cleared = { ok: true; discarded: number } | { ok: false; reason: 'cancelled'; pending: number }

/** Signs out and takes the library off the phone. Unsent work goes only when the person says so. */
export async function runClearCacheAndSignOut(steps: ClearSteps): Promise<Cleared> {
  let pending = await steps.countPendingOps()
  if (pending > 0) {
    const outcome = await push(steps, pending)
    pending = await steps.countPendingOps()
    if (pending > 0 && !(await steps.confirmDiscard(pending, outcome))) {
      return { ok: false, reason: 'cancelled', pending }
    }
  }
  await finalizeLocalSession(steps)
  return { ok: true, discarded: pending }
}

/** Takes the library off the phone and signs out. */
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
  { isSignedIn, stillSignedIn }: EndingSteps,
  step: () => Promise<unknown>,
): Promise<void> {
  try {
    await step()
  } catch (cause) {
    const signedIn = isSignedIn()
    // The library opens again by itself; the person needn't wait for it to hear what went wrong.
    void stillSignedIn().catch(() => {})
    throw new SignOutStoppedError(name, cause, signedIn)
  }
}
