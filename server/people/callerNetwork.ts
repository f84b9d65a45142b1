import type { IncomingMessage } from 'node:http'
import { BlockList, isIP } from 'node:net'
import type { HttpBindings } from '@hono/node-server'
import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'
import type { Settings } from '../settings'

const LOOPBACK = /^(::1$|(::ffff:)?127\.)/
const PROXY_HEADER = /^(via|(x-)?forwarded(-.+)?|x-real-ip|.+-(client|connecting)-ip)$/

/**
 * The caller's IP address, or the network part of an IPv6 address. Usually the same for all devices
 * of a household or company.
 */
export function callerNetwork(c: Context, settings: Settings): string {
  const address = callerAddress(c, settings)
  if (isIP(address) !== 6 || address.includes('.')) return address
  // Keeps only the first half of an IPv6 address, because a single person can use any address that shares it.
  const [start = ''] = address.split('::')
  return [...start.split(':'), '0', '0', '0'].slice(0, 4).join(':')
}

/**
 * Each proxy adds the address that called it to the end of `x-forwarded-for`. Callers can send this header too, so an
 * entry only counts if it was added by a proxy from the settings.
 */
function callerAddress(c: Context, { proxies }: Settings): string {
  const trusted = listAddresses(proxies)
  const forwarded = c.req.header('x-forwarded-for')?.split(',') ?? []
  let { address = '' } = getConnInfo(c).remote
  while (trusted.check(address, familyOf(address))) {
    const before = withoutPort(forwarded.pop()?.trim() ?? '')
    if (isIP(before) === 0) break
    address = before
  }
  return address
}

/** Some proxies also add the caller's port, as in "203.0.113.7:4711" and "[2001:db8::1]:4711". */
function withoutPort(entry: string): string {
  return entry.replace(/^([\d.]+):\d+$/, '$1').replace(/^\[(.+)\](?::\d+)?$/, '$1')
}

/** Accepts addresses and networks such as "10.0.0.0/8". Throws if an entry is neither. */
export function listAddresses(entries: readonly string[]): BlockList {
  const list = new BlockList()
  for (const entry of entries) {
    const [address = '', prefix] = entry.split('/')
    if (prefix === undefined) list.addAddress(address, familyOf(address))
    else list.addSubnet(address, Number.parseInt(prefix, 10), familyOf(address))
  }
  return list
}

const familyOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4')

/**
 * Whether people may create accounts, and use accounts without a password, without proving who they are. Only for
 * trying the sample library on this machine. It would be too risky for people's own libraries: programs such as
 * `ssh -R` pass on connections from anywhere, and these look as if they came from this machine.
 */
export function needsNoProof(
  c: Context<{ Bindings: HttpBindings }>,
  { publicUrl, sample }: Settings,
): boolean {
  // This server only speaks http, so an https address means that there is a proxy, even if it doesn't identify itself.
  if (!sample || publicUrl?.startsWith('https:') || isForwarded(c.env.incoming)) return false
  // Other websites can send requests from this machine too.
  const origin = c.req.header('origin')
  const isOwnPage = origin === undefined || isOwnName(origin)
  return isOwnPage && isOwnName(c.req.url) && LOOPBACK.test(getConnInfo(c).remote.address ?? '')
}

function isForwarded({ headers }: IncomingMessage): boolean {
  // Apps and browsers send this header. Proxies remove it, even if they add none of their own.
  const isDirect = headers.connection?.toLowerCase() === 'keep-alive'
  return !isDirect || Object.keys(headers).some((name) => PROXY_HEADER.test(name))
}

/**
 * Whether a URL's host is localhost or one of its IP addresses. Other names don't count, because
 * any website could point its own name at this machine.
 */
export function isOwnName(address: string): boolean {
  if (!URL.canParse(address)) return false
  const hostname = new URL(address).hostname.replace(/^\[|\]$/g, '')
  return hostname === 'localhost' || (isIP(hostname) !== 0 && LOOPBACK.test(hostname))
}
