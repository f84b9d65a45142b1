import { createHash } from 'node:crypto'
import { createWriteStream } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

export class TooLargeError extends Error {
  override name = 'TooLargeError'
}

export type Received = { sha256: string; byteSize: number }

/**
 * Writes an upload beside its place and moves it there once it is whole and `accept` agrees, so that
 * a broken connection never leaves half a file under its name.
 */
export async function receiveBytes(
  body: ReadableStream | null,
  path: string,
  { maxBytes, accept }: { maxBytes: number; accept(received: Received): boolean },
): Promise<Received | null> {
  const part = `${path}.${crypto.randomUUID()}.part`
  await mkdir(dirname(path), { recursive: true })
  const hash = createHash('sha256')
  let byteSize = 0
  try {
    await pipeline(
      body ? Readable.fromWeb(body as import('node:stream/web').ReadableStream) : Readable.from([]),
      async function* measure(chunks: AsyncIterable<Buffer>) {
        for await (const chunk of chunks) {
          byteSize += chunk.length
          if (byteSize > maxBytes) throw new TooLargeError()
          hash.update(chunk)
          yield chunk
        }
      },
      createWriteStream(part, { flush: true }),
    )
    const received = { sha256: hash.digest('hex'), byteSize }
    if (!accept(received)) return null
    await rename(part, path)
    return received
  } finally {
    await rm(part, { force: true })
  }
}
