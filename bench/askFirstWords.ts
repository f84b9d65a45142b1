import { paths } from '../core/wire/paths'
import { openTestConversation } from '../server/chat/testConversation'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'
import { requireOk } from './requireOk'
import { serverWithLibrary } from './serverWithLibrary'

const { server, person } = await serverWithLibrary('full')
await person.allowAi()
while (!(await server.context.meaning.catchUp(person.userId))) {
  // Indexes a few more notes each time.
}
const talk = await openTestConversation(person)

for (const q of ['tomato', 'tomato soup sunday']) {
  const times = await mediansInTurn(15, [
    () => hearFirstWords(`What did I save about ${q}?`),
    () => search(q),
  ])
  reportRatio(`first words of an answer about "${q}", against the bare search by meaning`, times)
}
await server.stop()

async function search(q: string): Promise<unknown> {
  const answer = await person.ask(paths.search.byMeaning, { method: 'POST', body: { q, limit: 5 } })
  return requireOk(answer).json()
}

async function hearFirstWords(question: string): Promise<void> {
  const answer = requireOk(await talk.send(question))
  let heard = ''
  for await (const bytes of answer.body ?? []) {
    heard += Buffer.from(bytes).toString()
    if (heard.includes('"type":"delta"')) return
  }
  throw new Error('The answer has no words.')
}
