import type { SsoProvider } from '@fendles/core/wire/signIn'
import type { SignOn } from './singleSignOn'
import { startSignOn } from './startSignOn'

const VERIFIER = 'fendles-sign-on-verifier'

/** Leaves for the provider's page. Null when the person came back from it by the browser's button. */
export function openSingleSignOn(provider: SsoProvider): Promise<SignOn | null> {
  const { address, verifier } = startSignOn(provider, `${location.origin}/sign-in`)
  sessionStorage.setItem(VERIFIER, verifier)
  location.assign(address)
  return new Promise((resolve) => {
    addEventListener('pageshow', () => resolve(null), { once: true })
  })
}

/** Without a sign-on that began here, the ticket is someone else's and must not sign in. */
export function finishSingleSignOn(ticket: string): SignOn | null {
  const verifier = sessionStorage.getItem(VERIFIER)
  sessionStorage.removeItem(VERIFIER)
  return verifier === null ? null : { ticket, verifier }
}
