import type { IncomingMessage } from 'node:http'
import { isIP } from 'node:net'
import type { HttpBindings } from '@hono/node-server'
import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'
import type { Settings } from '../settings'

const LOOPBACK = /^(::1$|(::ffff:)?127\.)/
const OF_A_PROXY = /^(via|(x-)?forwarded(-.+)?|x-real-ip|.+-(client|connecting)-ip)$/

/** Who asks, as far as the network tells: one household or company gets one name. */
export function callerNetwork(c: Context): string {
  const { address = '' } = getConnInfo(c).remote
  if (isIP(address) !== 6 || address.includes('.')) return address
  // One person may use any of the countless addresses that share the first half.
  const [start = ''] = address.split('::')
  return [...start.split(':'), '0', '0', '0'].slice(0, 4).join(':')
}

/**
 * Whether somebody at this machine asks, and from a page that it serves itself. What a proxy beside
 * us hands on comes from this machine too, whoever sent it.
 */
export function isFromThisMachine(
  c: Context<{ Bindings: HttpBindings }>,
  { publicUrl }: Settings,
): boolean {
  // Not all proxies tell of themselves. But only with one in front can people reach us by https.
  if (publicUrl?.startsWith('https:') || isForwarded(c.env.incoming)) return false
  const origin = c.req.header('origin')
  const isOwnPage = origin === undefined || isOwnName(origin)
  return isOwnPage && isOwnName(c.req.url) && LOOPBACK.test(getConnInfo(c).remote.address ?? '')
}

function isForwarded({ headers, httpVersion }: IncomingMessage): boolean {
  // Apps and browsers have long stopped speaking the oldest version; some proxies still do.
  return httpVersion === '1.0' || Object.keys(headers).some((name) => OF_A_PROXY.test(name))
}

/** A site can have its own name lead to this machine, and would then pass for our own page. */
export function isOwnName(address: string): boolean {
  if (!URL.canParse(address)) return false
  const hostname = new URL(address).hostname.replace(/^\[|\]$/g, '')
  return hostname === 'localhost' || (isIP(hostname) !== 0 && LOOPBACK.test(hostname))
}
