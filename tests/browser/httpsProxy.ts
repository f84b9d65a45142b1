import { createSign, generateKeyPairSync } from 'node:crypto'
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'

/**
 * Like many simple proxies, this one doesn't support WebSockets, and buffers each response until it is complete, unless
 * the response forbids that.
 */
export async function openHttpsProxy() {
  let serverUrl = ''
  const proxy = createServer(selfSigned(), async (received, response) => {
    const { connection, upgrade, ...headers } = received.headers
    const options = { method: received.method, headers }
    const forwarded = received.pipe(request(serverUrl + received.url, options))
    response.on('close', () => forwarded.destroy())
    forwarded.on('error', () => response.destroy())
    forwarded.on('response', async (serverResponse: IncomingMessage) => {
      response.writeHead(serverResponse.statusCode ?? 502, serverResponse.headers)
      if (serverResponse.headers['x-accel-buffering'] === 'no') serverResponse.pipe(response)
      else response.end(await buffer(serverResponse).catch(() => null))
    })
  })
  await once(proxy.listen(0), 'listening')
  return {
    url: `https://localhost:${(proxy.address() as AddressInfo).port}`,
    forwardTo: (url: string) => {
      serverUrl = url
    },
    close: () => {
      proxy.close()
      proxy.closeAllConnections()
    },
  }
}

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

/** Encodes a value in DER, the format of certificates: type, length and content. */
function der(tag: number, ...parts: Buffer[]): Buffer {
  const body = Buffer.concat(parts)
  // All values are shorter than 256 bytes, so one byte is enough for the length.
  const length = body.length < 128 ? [body.length] : [0x81, body.length]
  return Buffer.concat([Buffer.from([tag, ...length]), body])
}
