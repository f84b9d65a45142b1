import { setImmediate } from 'node:timers/promises'

/** Sending the whole body at once would block the test server, because it runs in the same process. */
export function postInPieces(url: string, body: Buffer, headers = {}): Promise<Response> {
  const request = { method: 'POST', headers, body: inPieces(body), duplex: 'half' }
  return fetch(url, request as object)
}

async function* inPieces(body: Buffer): AsyncGenerator<Uint8Array> {
  for (let start = 0; start < body.length; start += 65_536) {
    yield body.subarray(start, start + 65_536)
    await setImmediate()
  }
}
