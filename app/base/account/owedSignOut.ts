import type { Auth } from './createAuth'

/**
 * The session whose sign-out was begun: a secret, so it lies beside the sign-in. It outlives an app
 * that is closed before the server has answered.
 */
export type OwedSignOutStore = {
  read(): Promise<string | null>
  write(session: string): Promise<void>
  clear(): Promise<void>
}

type Ports = {
  store: OwedSignOutStore
  auth: Pick<Auth, 'getSession' | 'signOut' | 'forget'>
  endSession(session: string): Promise<unknown>
  report(error: unknown): void
}

/** Signs out. Fails only while the person is still signed in. */
export async function signOutHere({ store, auth, report }: Ports): Promise<void> {
  const session = auth.getSession()
  if (session === null) return
  await store.write(session).catch(report)
  try {
    await auth.signOut()
  } catch (error) {
    if (auth.getSession() !== session) return report(error)
    // The person hears of it and tries again; the next start must not sign them out by itself.
    await store.clear().catch(report)
    throw error
  }
  await store.clear().catch(report)
}

/**
 * Finishes a sign-out that the last run of the app began: here at once, and on the server as soon
 * as it answers, at the latest at a later start.
 */
export async function settleOwedSignOut({ store, auth, ...ports }: Ports): Promise<void> {
  const { endSession, report } = ports
  try {
    const owed = await store.read()
    if (owed === null) return
    await auth.forget(owed)
    endSession(owed).then(store.clear).catch(report)
  } catch (error) {
    report(error)
  }
}
