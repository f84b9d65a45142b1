import { ACTION } from '@fendles/core/wording/action'
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { clientTokenStore } from '../base/account/credential/storedCredential'
import { GateView } from '../base/frame/GateView'
import { startApp } from './startApp'

/** Renders the app once it is known who is signed in. */
export function SignInRoot({ children }: { children: ReactNode }) {
  const [isKnown, setKnown] = useState(false)
  const isBlocked = useSyncExternalStore(
    clientTokenStore.subscribe,
    clientTokenStore.isBlocked,
    clientTokenStore.isBlocked,
  )
  useEffect(() => void startApp().then(() => setKnown(true)), [])
  if (isKnown) return children
  if (!isBlocked) return null
  return (
    <GateView
      headline="Can’t open your sign-in yet"
      line="Your phone didn’t let Fendles read it. You are still signed in."
      actions={[{ label: ACTION.tryAgain, onPress: clientTokenStore.retryNow }]}
    />
  )
}
