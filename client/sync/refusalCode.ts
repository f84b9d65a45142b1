import { recordOf } from '@fendles/core/values/recordOf'

/**
 * The error code in the body of our server's response. A response without one may come from a firewall or proxy, and
 * the request may never have reached our server.
 */
export function refusalCode(body: unknown): string | null {
  const { error } = recordOf(body)
  return typeof error === 'string' ? error : null
}
