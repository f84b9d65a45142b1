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

/** Throws only if the person is still signed in. */
export async function signOutResumably({ store, auth, report }: Ports): Promise<void> {
  const session = auth.getSession()
  if (session === null) return
  await store.write(session).catch(report)
  try {
    await auth.signOut()
  } catch (error) {
    if (auth.getSession() !== session) return report(error)
    // Browsers also cancel the request when the page closes. A closed page runs no timers, so the next start then
    // finishes the sign-out.
    await new Promise((resolve) => setTimeout(resolve))
    // The person sees the error and can try again, so the next start mustn't sign them out automatically.
    await store.clear().catch(report)
    throw error
  }
  await store.clear().catch(report)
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
