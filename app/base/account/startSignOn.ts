import { bytesToHex, sha256Hex } from '@fendles/core/ids/digests'
import { paths } from '@fendles/core/wire/paths'
import type { SsoProvider } from '@fendles/core/wire/signIn'
import { API_URL } from '../config/buildConfig'

/** Keep `verifier` secret. It proves to the server that this device started the sign-in. */
export function startSignOn(provider: SsoProvider, redirect: string) {
  const verifier = bytesToHex(crypto.getRandomValues(new Uint8Array(32)))
  const query = new URLSearchParams({ redirect, challenge: sha256Hex(verifier) })
  return { verifier, address: `${API_URL}${paths.auth.singleSignOn(provider)}?${query}` }
}
