import { recordOf } from '@fendles/core/values/recordOf'

/**
 * What our server calls a refusal, in the body of its answer. Firewalls and proxies in between know
 * the same numbers, but not these words, and they never saw what was sent.
 */
export function refusalCode(body: unknown): string | null {
  const { error } = recordOf(body)
  return typeof error === 'string' ? error : null
}
