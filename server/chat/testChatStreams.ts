import type { ChatStreams, Listening } from '@fendles/client/chat/chatStreams'
import { chatStreamEventSchema } from '@fendles/core/wire/chatStream'
import { paths } from '@fendles/core/wire/paths'
import type { TestPerson } from '../testServer'

export function testChatStreams(
  url: string,
  { getHeaders }: Pick<TestPerson, 'getHeaders'>,
): ChatStreams {
  async function listen(path: string, { signal, onEvent }: Listening, body?: unknown) {
    const answer = await fetch(url + path, {
      signal,
      method: body ? 'POST' : 'GET',
      headers: { ...(await getHeaders()), 'content-type': 'application/json' },
      body: body ? JSON.stringify(body) : undefined,
    }).catch((cause) => {
      throw Object.assign(new Error('No answer', { cause }), { kind: 'network' })
    })
    if (!answer.ok || !answer.body) {
      const refusal = { kind: 'http', status: answer.status, body: await answer.json() }
      throw Object.assign(new Error('Refused'), refusal)
    }
    let rest = ''
    for await (const piece of answer.body.pipeThrough(new TextDecoderStream())) {
      const events = (rest + piece).split('\n\n')
      rest = events.pop() ?? ''
      for (const event of events) {
        onEvent(chatStreamEventSchema.parse(JSON.parse(event.replace('data: ', ''))))
      }
    }
  }

  return {
    open: (threadId, question, listening) =>
      listen(paths.chat.messages(threadId), listening, question),
    resume: (threadId, turnId, listening) => listen(paths.chat.turn(threadId, turnId), listening),
    async stop(threadId, turnId) {
      const headers = await getHeaders()
      await fetch(url + paths.chat.stopTurn(threadId, turnId), { method: 'POST', headers })
    },
  }
}
