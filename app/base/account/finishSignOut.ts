import type { Auth } from './createAuth'

/**
 * Stores the session that is being signed out, so that the next start of the app can finish an
 * interrupted sign-out. The session is a secret, so it must be kept in secure storage.
 */
export type UnfinishedSignOutStore = {
  read(): Promise<string | null>
  write(session: string): Promise<void>
  clear(): Promise<void>
}

type Ports = {
  store: UnfinishedSignOutStore
  auth: Pick<Auth, 'getSession' | 'signOut' | 'forget'>
  endSessionOnServer(session: string): Promise<unknown>
  report(error: unknown): void
}

/** If the app closes before `steps` has finished, the next start signs the person out. */
export async function runEvenIfClosed<Result>(
  { store, auth, report }: Ports,
  steps: () => Promise<Result>,
): Promise<Result> {
  const session = auth.getSession()
  if (session === null) return steps()
  await store.write(session).catch(report)
  try {
    return await steps()
  } finally {
    // Browsers also cancel requests when the page closes, which looks like a failure. A closed page runs no timers, so
    // the next start then finishes the sign-out.
    await new Promise((resolve) => setTimeout(resolve))
    // The person knows that they are still signed in, so the next start mustn't sign them out automatically.
    if (auth.getSession() === session) await store.clear().catch(report)
  }
}

/** Throws only if the person is still signed in. */
export async function signOutResumably(ports: Ports): Promise<void> {
  const { store, auth, report } = ports
  const session = auth.getSession()
  if (session === null) return
  try {
    await runEvenIfClosed(ports, auth.signOut)
    await store.clear().catch(report)
  } catch (error) {
    if (auth.getSession() === session) throw error
    report(error)
  }
}

/**
 * Finishes a sign-out that was interrupted when the app closed. If the server can't be reached, the next start tries
 * again.
 */
export async function finishSignOut({ store, auth, ...ports }: Ports): Promise<void> {
  const { endSessionOnServer, report } = ports
  try {
    const session = await store.read()
    if (session === null) return
    await auth.forget(session)
    endSessionOnServer(session).then(store.clear).catch(report)
  } catch (error) {
    report(error)
  }
}
