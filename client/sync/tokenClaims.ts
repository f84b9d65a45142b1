import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { isRecord } from '@fendles/core/values/recordOf'

/** The account for which a token was made; null when the token doesn't tell. */
export function subjectOf(token: string): AccountId | null {
  const subject = claimsOf(token)?.sub
  return typeof subject === 'string' && subject !== '' ? idFrom<AccountId>(subject) : null
}

/** Whether this build is too old for shared notes; null for a token that nobody can read. */
export function buildHeldBackBy(token: string): boolean | null {
  const claims = claimsOf(token)
  return claims && !(claims.sharing_build_ok === 1 && claims.fendles_build_ok === 1)
}

/** The server checks the signature. To this device the token is only a source of facts. */
function claimsOf(token: string): Record<string, unknown> | null {
  const [, payload] = token.split('.')
  try {
    const claims = JSON.parse(new TextDecoder().decode(bytesOfBase64(payload ?? '')))
    return isRecord(claims) ? claims : null
  } catch {
    return null
  }
}
