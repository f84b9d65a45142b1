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
  /** Called once the file is at `path`. If this returns false, the file is deleted again. */
  arrived(received: Received): boolean
}

/**
 * Saves an upload in a temporary folder. Only moves it to its path once it is complete and `accept` agrees, so that
 * an interrupted upload never leaves an incomplete file there. Null if `accept` refuses the upload.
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
    // Don't await anything between `accept` and `mkdirSync`. If the account were deleted meanwhile,
    // its folder would be created again.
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
