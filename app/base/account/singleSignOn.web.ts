import type { SsoProvider } from '@fendles/core/wire/signIn'
import type { SignOn } from './singleSignOn'
import { startSignOn } from './startSignOn'

const VERIFIER = 'fendles-sign-on-verifier'

/** Leaves the app for the provider's page. Resolves to null if the person returns with Back. */
export function openSingleSignOn(provider: SsoProvider): Promise<SignOn | null> {
  const { address, verifier } = startSignOn(provider, `${location.origin}/sign-in`)
  sessionStorage.setItem(VERIFIER, verifier)
  location.assign(address)
  return new Promise((resolve) => {
    addEventListener('pageshow', () => resolve(null), { once: true })
  })
}

/**
 * Null if the sign-on didn't begin in this tab, so that a link with somebody else's ticket can't sign the person in to
 * the wrong account.
 */
export function finishSingleSignOn(ticket: string): SignOn | null {
  const verifier = sessionStorage.getItem(VERIFIER)
  sessionStorage.removeItem(VERIFIER)
  return verifier === null ? null : { ticket, verifier }
}
