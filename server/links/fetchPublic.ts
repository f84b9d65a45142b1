import type { LookupAddress } from 'node:dns'
import { Resolver } from 'node:dns/promises'
import { type IncomingMessage, request as requestPlain } from 'node:http'
import { request as requestSecure } from 'node:https'
import { isIP, type LookupFunction } from 'node:net'
import { PassThrough, pipeline } from 'node:stream'
import { createBrotliDecompress, createUnzip } from 'node:zlib'
import type { SourceFailure } from '@fendles/core/wire/noteSource'
import { isPublicAddress } from './isPublicAddress'
import type { LinkFailure } from './linkReading'

const MAX_REDIRECTS = 10
/**
 * Pages with more pieces than this aren't read. Each piece takes the same time, however small it is, so a malicious
 * page that sends single bytes would block other requests.
 */
const MAX_PIECES = 10_000
/** For "103 Early Hints" and other messages before the response. An endless series of them would block other requests. */
const MAX_HINTS = 100
/** For the first of two tries. Some name servers never say that a site has no IPv6 address, which must not take too long. */
const LOOKUP_TIMEOUT_MS = 3000

/** Some sites refuse clients that don't look like a browser. */
const HEADERS = {
  'user-agent': 'Mozilla/5.0 (compatible; Fendles)',
  'accept-encoding': 'gzip, deflate, br',
}

/** The reason "no_signal" stands for everything that has no reason of its own. */
export class LinkError extends Error {
  override name = 'LinkError'
  constructor(
    readonly failure: SourceFailure,
    readonly reason: LinkFailure['reason'],
  ) {
    super(`This link can't be read: ${failure}, ${reason}.`)
  }
}

export type Fetched = { url: string; type: string; bytes: Buffer<ArrayBuffer> }

type FetchOptions = {
  accept: string
  isWanted(type: string): boolean
  maxBytes: number
  /** Whether the first `maxBytes` are enough. By default, larger files are refused. */
  canBeCut?(type: string): boolean
  /** Origins that may be read although they aren't public. */
  ownOrigins: readonly string[]
  signal: AbortSignal
}

/**
 * Downloads a public web address, and refuses addresses in our own network. A host name can get another IP address
 * between a check and the request. So the IP address that the connection really uses is checked, also for redirects.
 */
export async function fetchPublic(address: string, options: FetchOptions): Promise<Fetched> {
  let url = new URL(address)
  const cookies = createCookies()
  for (let count = 0; count <= MAX_REDIRECTS; count++) {
    const response = await open(url, { ...options, cookie: cookies.for(url) })
    cookies.keep(url, response)
    const next = redirectOf(response, url)
    if (next === null) return read(response, url, options)
    response.destroy()
    url = next
  }
  throw new LinkError('unreadable', 'no_signal')
}

/** Some sites set a cookie and redirect to the same page, which they only show if the cookie comes back. */
function createCookies() {
  const cookiesByHost = new Map<string, Map<string, string>>()
  return {
    keep({ hostname }: URL, { headers }: IncomingMessage): void {
      const cookies = cookiesByHost.get(hostname) ?? new Map()
      cookiesByHost.set(hostname, cookies)
      for (const cookie of headers['set-cookie'] ?? []) {
        const [pair = ''] = cookie.split(';', 1)
        cookies.set(pair.replace(/=.*/, ''), pair)
      }
    },
    for: ({ hostname }: URL) => [...(cookiesByHost.get(hostname)?.values() ?? [])].join('; '),
  }
}

type OpenOptions = FetchOptions & { cookie: string }

function open(
  url: URL,
  { accept, ownOrigins, signal, cookie }: OpenOptions,
): Promise<IncomingMessage> {
  if (!/^https?:$/.test(url.protocol)) throw new LinkError('unsupported', 'no_signal')
  const isOwn = ownOrigins.includes(url.origin)
  // An IP address in the URL is never looked up, so `lookUpPublic` won't check it.
  const host = url.hostname.replace(/^\[|\]$/g, '')
  if (!isOwn && isIP(host) && !isPublicAddress(host)) throw notPublic()
  const request = url.protocol === 'https:' ? requestSecure : requestPlain
  return new Promise((resolve, reject) => {
    const headers = { ...HEADERS, accept, ...(cookie && { cookie }) }
    // A reused connection would skip the lookup and its check.
    const connection = { agent: false, ...(!isOwn && { lookup: lookUpPublic }) }
    let hints = 0
    const sent = request(url, { headers, signal, ...connection }, resolve)
      .on('information', () => {
        if (++hints === MAX_HINTS) sent.destroy()
      })
      .on('error', reject)
      // Without an error if the site asks to switch to another protocol.
      .on('close', () => reject(new LinkError('unreadable', 'no_signal')))
    sent.end()
  })
}

const lookUpPublic: LookupFunction = (host, { all }, answer) => {
  findPublicAddresses(host).then(
    ([first, ...others]) => {
      if (!first) answer(notPublic(), '')
      else if (all) answer(null, [first, ...others])
      else answer(null, first.address, first.family)
    },
    (error) => answer(error, ''),
  )
}

/**
 * Asks the name servers directly, because `lookup` of Node blocks one of two threads until they answer. A few links to
 * sites without a working name server would then hold up everybody's requests, also those to the AI provider.
 */
async function findPublicAddresses(host: string): Promise<LookupAddress[]> {
  // A new resolver uses the current name servers, which may have changed since the server started.
  const resolver = new Resolver({ timeout: LOOKUP_TIMEOUT_MS, tries: 2 })
  const answers = await Promise.allSettled([resolver.resolve4(host), resolver.resolve6(host)])
  const found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []))
  if (found.length === 0 && answers[0].status === 'rejected') throw answers[0].reason
  return found.filter(isPublicAddress).map((address) => ({ address, family: isIP(address) }))
}

function notPublic(): LinkError {
  return new LinkError('unsupported', 'no_signal')
}

function redirectOf({ statusCode = 0, headers }: IncomingMessage, from: URL): URL | null {
  const { location } = headers
  if (![301, 302, 303, 307, 308].includes(statusCode) || !location) return null
  if (!URL.canParse(location, from.href)) throw new LinkError('unreadable', 'no_signal')
  return new URL(location, from)
}

async function read(
  response: IncomingMessage,
  { href }: URL,
  { isWanted, maxBytes, canBeCut }: FetchOptions,
): Promise<Fetched> {
  const { statusCode = 0, headers } = response
  const type = headers['content-type'] ?? ''
  const fetched = { url: href, type, bytes: Buffer.alloc(0) }
  if (statusCode < 200 || statusCode > 299) {
    response.destroy()
    throw new LinkError(failureOf(statusCode), `http_${statusCode}`)
  }
  if (!isWanted(type)) {
    response.destroy()
    return fetched
  }
  let pieces = 0
  response.on('data', () => {
    if (++pieces === MAX_PIECES) response.destroy(new LinkError('too_large', 'no_signal'))
  })
  const chunks: Buffer[] = []
  let size = 0
  // Errors of the stream are thrown by the loop below.
  const unpacked = pipeline(response, unpacker(headers['content-encoding']), () => {})
  for await (const part of unpacked as AsyncIterable<Buffer>) {
    chunks.push(part)
    size += part.length
    // Counts unpacked bytes, because a few compressed bytes can contain gigabytes.
    if (size <= maxBytes) continue
    if (!canBeCut?.(type)) throw new LinkError('too_large', 'no_signal')
    break
  }
  return { ...fetched, bytes: Buffer.concat(chunks, Math.min(size, maxBytes)) }
}

function unpacker(encoding = '') {
  if (/^(?:(?:x-)?gzip|deflate)$/i.test(encoding)) return createUnzip()
  return /^br$/i.test(encoding) ? createBrotliDecompress() : new PassThrough()
}

function failureOf(status: number): SourceFailure {
  if (status === 401 || status === 407) return 'login_required'
  if (status === 404 || status === 410) return 'not_found'
  if (status === 408 || status === 504) return 'timeout'
  // Some sites answer 999 to clients that aren't browsers.
  return [403, 429, 451, 999].includes(status) ? 'blocked' : 'unreadable'
}
