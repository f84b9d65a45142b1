import { isoNow } from '@fendles/core/dates/rowTime'
import { type UploadedNote, uploadedNoteSchema } from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import type { HttpBindings } from '@hono/node-server'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { notFound } from '../notFound'
import { callerNetwork } from '../people/callerNetwork'
import type { Guess } from '../people/guesses'
import { tooManyTries } from '../people/tooManyTries'
import { parseOrRefuse } from '../readBody'
import { type IncomingNotes, openIncomingNotes, UploadEndedError } from './incomingNotes'
import { findPairingCode } from './pairingCodes'
import { readUpload, UploadTooLargeError } from './readUpload'

const MIB = 1024 * 1024
// The longest note takes 4 MB, or more if its letters are escaped, such as "\u00e9".
const LIMITS = { bytes: 64 * MIB, noteBytes: 16 * MIB }
const MAX_NOTES = 100_000
const MAX_NOTES_AT_ONCE = 100

/**
 * Accepts notes from anyone who has the recipient's pairing code, even if they aren't signed in.
 * An upload without notes only checks the code.
 */
export function uploadRoute({ db, guesses, settings }: ServerContext) {
  const routes = new Hono<{ Bindings: HttpBindings }>()

  routes.onError((error, c) => {
    if (error instanceof UploadEndedError) return codeUnknown(c)
    if (!(error instanceof UploadTooLargeError)) throw error
    return c.json({ error: 'too_large', message: error.message }, 413)
  })

  async function receive(c: Context) {
    const startedAt = isoNow()
    const guess: Guess = { what: 'pairing code', email: '', guesser: callerNetwork(c, settings) }
    const wait = guesses.take(guess)
    if (wait > 0) return tooManyTries(c, wait)

    let incoming: IncomingNotes | null = null
    const notes: UploadedNote[] = []
    let count = 0
    try {
      for await (const part of readUpload(c.req.raw.body, LIMITS)) {
        if ('note' in part) {
          notes.push(parseOrRefuse(uploadedNoteSchema, part.note))
          if (++count > MAX_NOTES)
            throw new UploadTooLargeError('Those are too many notes at once.')
        } else if (!incoming) {
          const code = findPairingCode(db, String(part.code), startedAt)
          if (!code) return codeUnknown(c)
          guesses.right(guess)
          incoming = openIncomingNotes(db, code, startedAt)
        }
        if (incoming && notes.length >= MAX_NOTES_AT_ONCE) await incoming.add(notes.splice(0))
      }
      if (!incoming) return codeUnknown(c)
      await incoming.add(notes)
      await incoming.finish()
      return c.json({})
    } catch (error) {
      await incoming?.drop()
      throw error
    }
  }

  routes.post(paths.imports.upload, (c) => receive(c).finally(() => readRest(c.req.raw.body)))

  return routes
}

/** Reads the rest of the request, because browsers don't read the answer before they have sent everything. */
async function readRest(body: ReadableStream<Uint8Array> | null): Promise<void> {
  let bytes = 0
  for await (const piece of body ?? []) {
    bytes += piece.length
    if (bytes > LIMITS.bytes) return
  }
}

function codeUnknown(c: Context) {
  return notFound(c, 'That code isn’t right, or has run out. Ask for a new one in Fendles.')
}
