import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { reachServer, signOut, useAuth } from '../base/account/auth'
import { endSession } from '../base/account/endSession'
import { runSignOut } from '../base/account/signOut'
import { getRetiredBuildSnapshot, subscribeRetiredBuild } from '../base/api/retiredBuild'
import { GateView } from '../base/frame/GateView'
import { phoneSessionDeps } from '../base/library/phoneSessionDeps'
import { phoneRuntime } from './startApp'

const SIGN_OUT_FIRST =
  "Fendles has moved to a new build. Sign out here — anything you wrote that hasn't sent yet will send first — then install Fendles from TestFlight."

/** Replaces the app once the server no longer accepts this version. */
export function RetiredBuildGate({ children }: { children: ReactNode }) {
  const isRetired = useSyncExternalStore(
    subscribeRetiredBuild,
    getRetiredBuildSnapshot,
    getRetiredBuildSnapshot,
  )
  return isRetired ? <RetiredBuildView /> : children
}

function RetiredBuildView() {
  const isSignedIn = useAuth() !== null
  const [isBusy, setBusy] = useState(false)

  async function endCurrentSession(): Promise<void> {
    setBusy(true)
    const steps = { ...phoneSessionDeps(phoneRuntime), reachServer, signOut }
    await endSession('sign_out', () => runSignOut(steps))
    setBusy(false)
  }

  const signOutAction = {
    label: isBusy ? 'Signing out…' : 'Sign out',
    isBusy,
    onPress: endCurrentSession,
  }
  return (
    <GateView
      headline="This build is retired"
      line={
        isSignedIn
          ? SIGN_OUT_FIRST
          : 'Fendles has moved to a new build. Install it from TestFlight.'
      }
      actions={isSignedIn ? [signOutAction] : []}
    />
  )
}
