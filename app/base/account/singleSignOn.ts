import type { SsoProvider } from '@fendles/core/wire/signIn'
import { openAuthSessionAsync } from 'expo-web-browser'
import { startSignOn } from './startSignOn'

/** What the provider's page gave: together they sign in, once. */
export type SignOn = { ticket: string; verifier: string }

const SSO_REDIRECT_URL = 'fendles://sso-callback'

/** Shows the provider's page. Null when the person closed it. */
export async function openSingleSignOn(provider: SsoProvider): Promise<SignOn | null> {
  const { address, verifier } = startSignOn(provider, SSO_REDIRECT_URL)
  const result = await openAuthSessionAsync(address, SSO_REDIRECT_URL)
  if (result.type !== 'success') return null
  const ticket = new URL(result.url).searchParams.get('ticket')
  return ticket === null ? null : { ticket, verifier }
}

/** In browsers the page leaves for the provider's, and comes back with a ticket in its address. */
export function finishSingleSignOn(_ticket: string): SignOn | null {
  return null
}
