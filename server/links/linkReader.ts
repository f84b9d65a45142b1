import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { READ_PICTURE_MAX_BYTES } from '@fendles/core/limits/limits'
import { parseWebAddress } from '@fendles/core/links/webAddress'
import { createReader } from '../apart/createReader'
import { type Fetched, fetchPublic, LinkError } from './fetchPublic'
import { type LinkReading, PAGE_TYPE, PDF_TYPE, PICTURE_TYPE, TEXT_TYPE } from './linkReading'
import { refreshTarget } from './refreshTarget'

const MAX_PAGE_BYTES = 5 * 1024 * 1024
const MAX_REFRESHES = 3
/** For the whole request, including redirects. */
const READ_TIMEOUT_MS = 20_000

export type LinkReader = ReturnType<typeof createLinkReader>

const readApart = createReader<Fetched, LinkReading>(join(import.meta.dirname, 'pageProcess.ts'))

/** Downloads web pages and pictures. Refuses addresses in our own network, except `ownOrigins`. */
export function createLinkReader(ownOrigins: readonly string[]) {
  async function fetchPage(address: string, signal: AbortSignal): Promise<Fetched> {
    const options = {
      accept: 'text/html,application/xhtml+xml,text/plain;q=0.9,*/*;q=0.5',
      isWanted: (type: string) => isText(type) || PDF_TYPE.test(type),
      maxBytes: MAX_PAGE_BYTES,
      canBeCut: isText,
      ownOrigins,
      signal,
    }
    let fetched = await fetchPublic(webAddress(address), options)
    for (let count = 0; count < MAX_REFRESHES; count++) {
      const target = refreshTarget(fetched)
      if (target === null) break
      fetched = await fetchPublic(target, options)
    }
    return fetched
  }

  return {
    /**
     * If the page can't be read, the result says why. Throws if `stopped` is aborted, or if the person already has too
     * many pages waiting to be read.
     */
    async readLink(
      { account, address }: { account: AccountId; address: string },
      stopped: AbortSignal,
    ): Promise<LinkReading> {
      try {
        const fetched = await withTimeout(stopped, (signal) => fetchPage(address, signal))
        const reading = await readApart(account, fetched, stopped)
        if (!reading) throw new LinkError('too_large', 'no_signal')
        return reading
      } catch (error) {
        if (!(error instanceof LinkError)) throw error
        const { failure, reason } = error
        return { ok: false, failure, kind: 'website', reason }
      }
    },

    /** Null if there is no picture that could be shown. */
    async fetchPicture(
      address: string,
      stopped: AbortSignal,
    ): Promise<Pick<Fetched, 'type' | 'bytes'> | null> {
      try {
        const fetched = await withTimeout(stopped, (signal) =>
          fetchPublic(webAddress(address), {
            accept: 'image/webp,image/jpeg,image/png,image/*;q=0.5',
            isWanted: (type) => PICTURE_TYPE.test(type),
            maxBytes: READ_PICTURE_MAX_BYTES,
            ownOrigins,
            signal,
          }),
        )
        const [type] = PICTURE_TYPE.exec(fetched.type) ?? []
        return type && fetched.bytes.length > 0 ? { type, bytes: fetched.bytes } : null
      } catch (error) {
        if (error instanceof LinkError) return null
        throw error
      }
    },
  }
}

/** Even the first part of a page or text has its name and most of its content. Part of a PDF can't be read. */
const isText = (type: string) => PAGE_TYPE.test(type) || TEXT_TYPE.test(type)

function webAddress(address: string): string {
  const url = parseWebAddress(address.trim())
  if (!url) throw new LinkError('unsupported', 'no_signal')
  return url.href
}

/** Turns all errors into a `LinkError`, unless `stopped` was aborted. */
async function withTimeout<Result>(
  stopped: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const late = new AbortController()
  const timer = setTimeout(() => late.abort(), READ_TIMEOUT_MS)
  try {
    return await work(AbortSignal.any([stopped, late.signal]))
  } catch (error) {
    stopped.throwIfAborted()
    if (error instanceof LinkError) throw error
    if (late.signal.aborted) throw new LinkError('timeout', 'timeout')
    if (error instanceof Error && 'code' in error) {
      throw new LinkError('unreadable', 'network_error')
    }
    // Unexpected errors are logged, but the person only learns that the page can't be read.
    console.error(error)
    throw new LinkError('unreadable', 'no_signal')
  } finally {
    clearTimeout(timer)
  }
}
