import { createSign, generateKeyPairSync } from 'node:crypto'
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'

/**
 * Speaks https with devices and http with the server, as proxies do that got no more than an
 * address: they let no socket through, and hold an answer back until it is whole, unless it asks
 * them not to.
 */
export async function openHttpsProxy() {
  let serverUrl = ''
  const proxy = createServer(selfSigned(), async (asked, answer) => {
    const { connection, upgrade, ...headers } = asked.headers
    const options = { method: asked.method, headers }
    const handedOn = asked.pipe(request(serverUrl + asked.url, options))
    answer.on('close', () => handedOn.destroy())
    handedOn.on('error', () => answer.destroy())
    handedOn.on('response', async (answered: IncomingMessage) => {
      answer.writeHead(answered.statusCode ?? 502, answered.headers)
      if (answered.headers['x-accel-buffering'] === 'no') answered.pipe(answer)
      else answer.end(await buffer(answered).catch(() => null))
    })
  })
  await once(proxy.listen(0), 'listening')
  return {
    url: `https://localhost:${(proxy.address() as AddressInfo).port}`,
    leadTo: (url: string) => {
      serverUrl = url
    },
    close: () => {
      proxy.close()
      proxy.closeAllConnections()
    },
  }
}

/** A key, and the shortest certificate that names it. */
function selfSigned() {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const ecdsaWithSha256 = der(0x30, Buffer.from('06082a8648ce3d040302', 'hex'))
  const nobody = der(0x30)
  const day = (date: string) => der(0x17, Buffer.from(`${date}000000Z`))
  const content = der(
    0x30,
    der(0x02, Buffer.of(1)),
    ecdsaWithSha256,
    nobody,
    der(0x30, day('200101'), day('491231')),
    nobody,
    publicKey.export({ type: 'spki', format: 'der' }),
  )
  const signature = createSign('sha256').update(content).sign(privateKey)
  const certificate = der(0x30, content, ecdsaWithSha256, der(0x03, Buffer.of(0), signature))
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
    cert: `-----BEGIN CERTIFICATE-----\n${certificate.toString('base64')}\n-----END CERTIFICATE-----`,
  }
}

/** One value as certificates have it: what it is, how long it is, and what is in it. */
function der(tag: number, ...parts: Buffer[]): Buffer {
  const body = Buffer.concat(parts)
  // Nothing in it reaches 256 bytes.
  const length = body.length < 128 ? [body.length] : [0x81, body.length]
  return Buffer.concat([Buffer.from([tag, ...length]), body])
}
