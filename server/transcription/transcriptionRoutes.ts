/*
 * Lets a signed-in person get access to live speech, queue a saved recording for transcription, or
 * have text tidied by AI. Middleware guards the routes before their handlers run. Live speech
 * happens outside these routes: the handler only returns a signed token and the WebSocket address
 * to use it with. Saved recordings go to the job queue, while tidied text comes back in the same
 * response.
 */
import { recordings } from '@fendles/core/schema/noteTables'
import { tidySpeechRequestSchema } from '@fendles/core/wire/aiTransform'
import { type LiveTranscription, NO_TRANSCRIBER_ERROR } from '@fendles/core/wire/liveTranscription'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import { createMiddleware } from 'hono/factory'
import { aiNotConfigured } from '../ai/aiNotConfigured'
import type { ServerContext } from '../context'
import { notFound } from '../notFound'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { serverAddress } from '../serverAddress'
import { accountRows } from '../storage/accountRows'
import { LIVE_SPEECH_PATH } from './liveTranscription'
import { tidySpeech } from './tidySpeech'

/** A phone must connect within this time after getting its token. The connection itself may last longer. */
const SPEECH_TOKEN_LIFE_SECONDS = 3600

export function transcriptionRoutes(context: ServerContext) {
  const { db, files, jobs, settings, tokens, transcriber, ai } = context
  const routes = new Hono<SignedInEnv>()

  // Must come after sign-in, because it reads `userId` from the request's variables.
  const withAi = createMiddleware<SignedInEnv>(async (c, next) =>
    isAiAllowed(db, c.get('userId')) ? next() : aiNotAllowed(c),
  )
  // Listed after `withAi` on both speech routes, so a person who may not use AI gets that answer
  // even when there is no transcriber.
  const withTranscriber = createMiddleware<SignedInEnv>(async (c, next) => {
    if (transcriber) return next()
    const message = 'This server can’t transcribe speech. The recording itself is saved.'
    return c.json({ error: NO_TRANSCRIBER_ERROR, message }, 503)
  })

  routes.post(paths.files.liveTranscription, withAi, withTranscriber, async (c) => {
    const { userId, sessionId } = c.var
    const session: LiveTranscription = {
      token: await tokens.sign(
        'speech',
        { sub: userId, sid: sessionId },
        SPEECH_TOKEN_LIFE_SECONDS,
      ),
      wsUrl: serverAddress(c, settings).replace(/^http/, 'ws') + LIVE_SPEECH_PATH,
      modelId: 'speech',
    }
    return c.json(session)
  })

  routes.post(paths.files.transcribeRecording(':id'), withAi, withTranscriber, (c) => {
    const account = c.get('userId')
    const id = c.req.param('id') ?? ''
    const recording = accountRows(db, account).find(recordings, id)
    // A missing recording gives `undefined` here and a deleted one gives a time. Neither is
    // `null`, so both are answered as not found.
    if (recording?.deleted_at !== null) {
      return notFound(c, 'This recording is no longer there.')
    }
    if (recording.transcript_status === 'transcribing') {
      const message = 'This recording is already being transcribed.'
      return c.json({ error: 'under_way', message }, 409)
    }
    // Without a fully received file no job is queued, and the caller learns this from `started:
    // false` in a normal response, not from an error status.
    const started = Boolean(files.find(account, id)?.received)
    if (started) jobs.add({ kind: 'transcribe', account, subject: id })
    return c.json({ started })
  })

  routes.post(paths.note.tidySpeech, withAi, async (c) => {
    const { text } = await readBody(c, tidySpeechRequestSchema, BODY_LIMITS.text)
    if (!ai) return aiNotConfigured(c, 501)
    // Passing on the request's signal lets the AI work stop when the request is aborted.
    return c.json({ text: await tidySpeech(ai(c.get('userId')), text, c.req.raw.signal) })
  })
  return routes
}
