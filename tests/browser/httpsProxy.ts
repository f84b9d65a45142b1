import { createSign, generateKeyPairSync } from 'node:crypto'
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'

/**
 * A proxy that accepts HTTPS and forwards the requests to the server over HTTP. Like many simple proxies, it doesn't
 * support WebSockets, and buffers each response until it is complete, unless the response forbids that.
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

/** A key and a minimal self-signed certificate for it. */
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
