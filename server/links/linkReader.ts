import { join } from 'node:path'
import { ATTACHMENT_MAX_BYTES } from '@fendles/core/ids/limits'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { parseWebAddress } from '@fendles/core/links/webAddress'
import { cutText } from '@fendles/core/values/cutText'
import { withoutEscapes } from '@fendles/core/values/withoutEscapes'
import { createThreads } from '../threads'
import { decodePage } from './decodePage'
import { type Fetched, fetchPublic, LinkError } from './fetchPublic'
import { type LinkReading, LONGEST_TEXT, type ReadPage } from './linkReading'

const PAGE_MAX_BYTES = 5 * 1024 * 1024
/** For the whole way, with all redirects. */
const LONGEST_MS = 20_000

const PAGE = /^(?:text\/html|application\/xhtml\+xml|$)/i
const TEXT = /^text\/plain/i
/** No picture that could hold a program, as drawings in SVG can. */
const PICTURE = /^image\/(?:jpeg|png|webp|gif|avif)\b/i

export type LinkReader = ReturnType<typeof createLinkReader>

const readApart = createThreads(join(import.meta.dirname, 'pageThread.ts'))

/** Reads addresses of the internet for everything that needs it, and never one of our own network. */
export function createLinkReader(ownOrigins: readonly string[]) {
  return {
    /** Throws only when it is stopped: whatever is wrong with the page is its answer. */
    async readLink(address: string, stopped: AbortSignal): Promise<LinkReading> {
      try {
        return await inTime(stopped, async (signal) => {
          const fetched = await fetchPublic(webAddress(address), {
            accept: 'text/html,application/xhtml+xml,text/plain;q=0.9,*/*;q=0.5',
            isWanted: (type) => PAGE.test(type) || TEXT.test(type),
            maxBytes: PAGE_MAX_BYTES,
            ownOrigins,
            signal,
          })
          if (!PAGE.test(fetched.type)) return readFile(fetched)
          return readApart<LinkReading>(fetched, signal)
        })
      } catch (error) {
        if (!(error instanceof LinkError)) throw error
        const { failure, reason } = error
        return { ok: false, failure, kind: 'website', reason }
      }
    },

    /** The bytes of a picture, or null where there is none that could be shown. */
    async fetchPicture(
      address: string,
      stopped: AbortSignal,
    ): Promise<Pick<Fetched, 'type' | 'bytes'> | null> {
      try {
        const fetched = await inTime(stopped, (signal) =>
          fetchPublic(webAddress(address), {
            accept: 'image/webp,image/jpeg,image/png,image/*;q=0.5',
            isWanted: (type) => PICTURE.test(type),
            maxBytes: ATTACHMENT_MAX_BYTES,
            ownOrigins,
            signal,
          }),
        )
        const [type] = PICTURE.exec(fetched.type) ?? []
        return type && fetched.bytes.length > 0 ? { type, bytes: fetched.bytes } : null
      } catch (error) {
        if (error instanceof LinkError) return null
        throw error
      }
    },
  }
}

function webAddress(address: string): string {
  const url = parseWebAddress(address.trim())
  if (!url) throw new LinkError('unsupported', 'no_signal')
  return url.href
}

/** Turns all that can go wrong out there into a `LinkError`. */
async function inTime<Result>(
  stopped: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const late = new AbortController()
  const timer = setTimeout(() => late.abort(), LONGEST_MS)
  try {
    return await work(AbortSignal.any([stopped, late.signal]))
  } catch (error) {
    stopped.throwIfAborted()
    if (error instanceof LinkError) throw error
    if (late.signal.aborted) throw new LinkError('timeout', 'timeout')
    if (error instanceof Error && 'code' in error) {
      throw new LinkError('unreadable', 'network_error')
    }
    // Nobody's page should get so far, but the person who asked can't help it.
    console.error(error)
    throw new LinkError('unreadable', 'no_signal')
  } finally {
    clearTimeout(timer)
  }
}

/** A link to a text, a picture, a film or a sound is about nothing else. */
function readFile({ url, type, bytes }: Fetched): LinkReading {
  const page = fileWithoutWords(url)
  if (TEXT.test(type)) {
    const text = cutText(decodePage(bytes, type), LONGEST_TEXT)
    const paragraphs = text
      .split(/\n\s*\n/)
      .map(collapseWhitespace)
      .filter(Boolean)
    const blocks = paragraphs.map((words) => ({ type: 'paragraph' as const, text: words }))
    return { ok: true, page: { ...page, kind: 'website', blocks, text } }
  }
  if (PICTURE.test(type)) {
    const picture = { url, width: null, height: null }
    return { ok: true, page: { ...page, kind: 'image_post', picture } }
  }
  if (/^video\//i.test(type)) {
    return { ok: true, page: { ...page, kind: 'video', video: { url, durationSec: null } } }
  }
  if (/^audio\//i.test(type)) return { ok: true, page: { ...page, kind: 'audio' } }
  return { ok: false, failure: 'unsupported', kind: 'file', reason: 'no_signal' }
}

function fileWithoutWords(url: string): Omit<ReadPage, 'kind'> {
  return {
    url,
    title: fileName(url),
    siteName: null,
    author: null,
    publishedAt: null,
    language: null,
    description: null,
    blocks: [],
    text: '',
    picture: null,
    video: null,
    data: [],
  }
}

function fileName(url: string): string | null {
  const name = new URL(url).pathname.split('/').at(-1) ?? ''
  return withoutEscapes(name) || null
}
