import type { SsoProvider } from '@fendles/core/wire/signIn'
import { openAuthSessionAsync } from 'expo-web-browser'
import { startSignOn } from './startSignOn'

/** What the server needs to sign the person in after the provider's page. Works only once. */
export type SignOn = { ticket: string; verifier: string }

const SSO_REDIRECT_URL = 'fendles://sso-callback'

/** Null if the person closed the provider's page. */
export async function openSingleSignOn(provider: SsoProvider): Promise<SignOn | null> {
  const { address, verifier } = startSignOn(provider, SSO_REDIRECT_URL)
  const result = await openAuthSessionAsync(address, SSO_REDIRECT_URL)
  if (result.type !== 'success') return null
  const ticket = new URL(result.url).searchParams.get('ticket')
  return ticket === null ? null : { ticket, verifier }
}

/** Only needed in browsers, where the provider's page returns with a ticket in the URL. */
export function finishSingleSignOn(_ticket: string): SignOn | null {
  return null
}
