import type { SignedInPerson } from '@fendles/core/wire/signIn'
import { useSyncExternalStore } from 'react'
import { secureStore } from '../platform/device-storage/secureStore'
import { crashReports } from '../reports/crashReports'
import { authService } from './authService'
import { createAuth } from './createAuth'
import {
  CREDENTIAL_KEY,
  clientTokenStore,
  KNOWN_DEVICE_KEY,
  prepareStoredCredential,
} from './credential/storedCredential'
import { deviceToken } from './deviceToken'
import { finishSignOut, runEvenIfClosed, signOutResumably } from './finishSignOut'

const UNFINISHED_SIGN_OUT_KEY = 'fendles_sign_out_owed_session'

const report = (error: unknown) => crashReports.capture(error, { where: 'ending a session' })

export const auth = createAuth({
  service: authService,
  store: clientTokenStore,
  keys: { credential: CREDENTIAL_KEY, knownDevice: KNOWN_DEVICE_KEY },
  report,
})

const signOutPorts = {
  store: {
    read: () => secureStore.read(UNFINISHED_SIGN_OUT_KEY),
    write: (session: string) => secureStore.write(UNFINISHED_SIGN_OUT_KEY, session),
    clear: () => secureStore.remove(UNFINISHED_SIGN_OUT_KEY),
  },
  auth: {
    ...auth,
    async signOut(): Promise<void> {
      // Signs out the share sheet first, because its token can only be revoked while the person is still signed in.
      await deviceToken?.end()
      await auth.signOut()
    },
  },
  endSessionOnServer: authService.signOut,
  report,
}

/** Loads the stored sign-in. Waits while the phone's key store is locked. */
export async function startAuth(server: string): Promise<void> {
  await prepareStoredCredential(server)
  await auth.load()
  await finishInterruptedSignOut()
  secureStore.subscribe((key) => {
    if (key === CREDENTIAL_KEY) void auth.load()
  })
}

/** Signs out if another window was closed while it was signing out. */
export const finishInterruptedSignOut = () => finishSignOut(signOutPorts)

/** Use this instead of `auth.signOut`, which leaves the share sheet signed in. */
export const signOut = () => signOutResumably(signOutPorts)

/** For the steps of a sign-out before `signOut`, such as sending changes. */
export const signOutEvenIfClosed = <Result>(steps: () => Promise<Result>) =>
  runEvenIfClosed(signOutPorts, steps)

export async function reachServer(): Promise<void> {
  const session = auth.getSession()
  if (session !== null) await authService.reach(session)
}

export function useAuth(): SignedInPerson | null {
  return useSyncExternalStore(auth.subscribe, auth.getPerson, auth.getPerson)
}
