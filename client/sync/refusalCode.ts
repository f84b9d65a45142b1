import { recordOf } from '@fendles/core/values/recordOf'

/**
 * The error code in the body of our server's response. Firewalls and proxies use the same HTTP status codes but
 * don't send these codes, so without one the request may never have reached the server.
 */
export function refusalCode(body: unknown): string | null {
  const { error } = recordOf(body)
  return typeof error === 'string' ? error : null
}
