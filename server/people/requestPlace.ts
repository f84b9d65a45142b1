import { isIP } from 'node:net'
import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'

const LOOPBACK = /^(::1$|(::ffff:)?127\.)/

/** Who asks, as far as the network tells: one household or company gets one name. */
export function requestPlace(c: Context): string {
  const { address = '' } = getConnInfo(c).remote
  if (isIP(address) !== 6 || address.includes('.')) return address
  // One person may use any of the countless addresses that share the first half.
  const [start = ''] = address.split('::')
  return [...start.split(':'), '0', '0', '0'].slice(0, 4).join(':')
}

/** Whether the request comes from this machine, and from a page that it serves itself. */
export function isFromThisMachine(c: Context): boolean {
  const origin = c.req.header('origin')
  const isOwnPage = origin === undefined || isOwnName(origin)
  return isOwnPage && isOwnName(c.req.url) && LOOPBACK.test(getConnInfo(c).remote.address ?? '')
}

/** A site can have its own name lead to this machine, and would then pass for our own page. */
export function isOwnName(address: string): boolean {
  if (!URL.canParse(address)) return false
  const hostname = new URL(address).hostname.replace(/^\[|\]$/g, '')
  return hostname === 'localhost' || (isIP(hostname) !== 0 && LOOPBACK.test(hostname))
}
