import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { isRecord } from '@fendles/core/values/recordOf'

/** The account that a token was issued for; null if the token doesn't say. */
export function subjectOf(token: string): AccountId | null {
  const subject = claimsOf(token)?.sub
  return typeof subject === 'string' && subject !== '' ? idFrom<AccountId>(subject) : null
}

/** Null if the token can't be read. */
export function isBuildTooOldForSharing(token: string): boolean | null {
  const claims = claimsOf(token)
  return claims && !(claims.sharing_build_ok === 1 && claims.fendles_build_ok === 1)
}

/** Reads a token without checking its signature, which is the server's job. */
function claimsOf(token: string): Record<string, unknown> | null {
  const [, payload] = token.split('.')
  try {
    const claims = JSON.parse(new TextDecoder().decode(bytesOfBase64(payload ?? '')))
    return isRecord(claims) ? claims : null
  } catch {
    return null
  }
}
