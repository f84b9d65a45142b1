import { idFrom } from '@fendles/core/ids/recordId'
import { CHAT_HEARTBEAT_MS } from '@fendles/core/limits/limits'
import { chatQuestionSchema, newChatThreadRequestSchema } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { nextTurn } from '../jobs/nextTurn'
import { notFound } from '../notFound'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { UNBUFFERED } from '../unbuffered'
import { answerQuestion } from './answerQuestion'
import { listMessages } from './messages'
import { findThread, listThreads, openThread, recipeThread } from './threads'
import { isAskedAnew } from './turns'

/** People who have turned AI off can still read their conversations, but not ask questions. */
export function chatRoutes(context: ServerContext) {
  const { db, chat } = context
  const routes = new Hono<SignedInEnv>()
  const { chat: chatPaths } = paths

  routes.post(chatPaths.threads, async (c) => {
    const body = await readBody(c, newChatThreadRequestSchema.nullable())
    const rows = rowsOf(c)
    if (!isAiAllowed(db, rows.account)) return aiNotAllowed(c)
    return c.json({ thread: openThread(rows, body?.recipeId ?? null) })
  })

  routes.get(chatPaths.threads, async (c) => c.json({ threads: await listThreads(rowsOf(c)) }))

  routes.get(chatPaths.recipeThread(idFrom(':id')), (c) =>
    c.json({ thread: recipeThread(rowsOf(c), idFrom(c.req.param('id') ?? '')) }),
  )

  routes.get(chatPaths.thread(':id'), (c) => {
    const thread = findThread(rowsOf(c), idOf(c))
    return thread ? c.json({ thread }) : gone(c)
  })

  routes.delete(chatPaths.thread(':id'), (c) => {
    chat.delete(rowsOf(c), idOf(c))
    return c.json({})
  })

  routes.get(chatPaths.messages(':id'), async (c) => {
    const rows = rowsOf(c)
    if (!findThread(rows, idOf(c))) return gone(c)
    return c.json({ messages: await listMessages(rows, idOf(c), chat.liveAnswer(rows.account)) })
  })

  routes.post(chatPaths.messages(':id'), async (c) => {
    const question = await readBody(c, chatQuestionSchema, BODY_LIMITS.file)
    // Parsing a large file has taken a while, so let other requests run before storing it.
    if (question.attachment) await nextTurn()
    const [rows, threadId] = [rowsOf(c), idOf(c)]
    const { clientRequestId: turnId } = question
    if (!findThread(rows, threadId)) return gone(c)
    // A known question means that the device lost the connection and repeats its request.
    const resumed = chat.isKnown(rows, threadId, turnId) && !isAskedAnew(rows, question)
    if (!resumed) {
      if (!isAiAllowed(db, rows.account)) return aiNotAllowed(c)
      chat.ask(rows, threadId, question, (turn) => answerQuestion(context, turn))
    }
    return streamOf(c, { threadId, turnId, resumed })
  })

  routes.get(chatPaths.turn(':id', ':turn'), (c) =>
    streamOf(c, { threadId: idOf(c), turnId: c.req.param('turn') ?? '', resumed: true }),
  )

  routes.post(chatPaths.stopTurn(':id', ':turn'), (c) => {
    const rows = rowsOf(c)
    if (!findThread(rows, idOf(c))) return gone(c)
    chat.stop(rows, idOf(c), c.req.param('turn') ?? '')
    return c.json({})
  })

  function rowsOf(c: Context<SignedInEnv>) {
    return accountRows(db, c.get('userId'))
  }

  type TurnToFollow = { threadId: string; turnId: string; resumed: boolean }

  function streamOf(c: Context<SignedInEnv>, { threadId, turnId, resumed }: TurnToFollow) {
    const rows = rowsOf(c)
    if (!chat.isKnown(rows, threadId, turnId)) return gone(c)
    let stopSending = () => {}
    const events = new ReadableStream<Uint8Array>({
      start(stream) {
        const send = (event: ChatStreamEvent) =>
          stream.enqueue(Buffer.from(`data: ${JSON.stringify(event)}\n\n`))
        const heartbeat = setInterval(() => send({ type: 'heartbeat' }), CHAT_HEARTBEAT_MS)
        let stopListening: (() => void) | null = null
        stopSending = () => {
          clearInterval(heartbeat)
          stopListening?.()
        }
        send({ type: 'turn_start', turnId, messageId: turnId, resumed })
        stopListening = chat.listen(rows, threadId, turnId, (event) => {
          send(event)
          if (event.type !== 'done' && event.type !== 'error') return
          stopSending()
          stream.close()
        })
      },
      cancel: () => stopSending(),
    })
    return c.body(events, 200, {
      'content-type': 'text/event-stream',
      ...UNBUFFERED,
    })
  }
  return routes
}

function idOf(c: Context): string {
  return c.req.param('id') ?? ''
}

function gone(c: Context) {
  return notFound(c, 'This conversation is no longer there.')
}
