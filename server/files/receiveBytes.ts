import { createHash } from 'node:crypto'
import { createWriteStream, mkdirSync, renameSync, rmSync } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

export class TooLargeError extends Error {
  override name = 'TooLargeError'
}

export type Received = { sha256: string; byteSize: number }

type Upload = {
  path: string
  incoming: string
  maxBytes: number
  accept(received: Received): boolean
  /** Notes that the file lies there. False where nobody wants it any more: then it doesn't stay. */
  arrived(received: Received): boolean
}

/**
 * Writes an upload into the incoming folder and moves it to its path once it is whole and `accept`
 * agrees, so that a broken connection never leaves half a file under its name.
 */
export async function receiveBytes(
  body: ReadableStream | null,
  { path, incoming, maxBytes, accept, arrived }: Upload,
): Promise<Received | null> {
  const part = join(incoming, crypto.randomUUID())
  await mkdir(incoming, { recursive: true })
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
    // Without a pause, in which the account could be deleted: its folder would come back.
    mkdirSync(dirname(path), { recursive: true })
    renameSync(part, path)
    let isWanted = false
    try {
      isWanted = arrived(received)
    } finally {
      if (!isWanted) rmSync(path, { force: true })
    }
    return received
  } finally {
    await rm(part, { force: true })
  }
}
