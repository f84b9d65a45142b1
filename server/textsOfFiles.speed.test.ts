import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openTestConversation } from './chat/testConversation'
import { MAX_FILE_TEXT_LENGTH } from './files/reading/fileReading'
import { saveFileText } from './files/reading/readFileText'
import { openTestAccount, type TestAccount } from './operations/testAccount'
import { startTestServer, type TestServer } from './testServer'
import { settled } from './testSettled'

/**
 * The server is usually blocked for less than a third of this. The rest is a margin for busy machines. A real fault
 * blocks the server for seconds.
 */
const MAX_BLOCKED_MS = 300
/** How much of a file is searched for recipes. */
const LENGTH = 200_000

let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
})

const filled = (line: string, length = LENGTH) =>
  line.repeat(length / line.length + 1).slice(0, length)

const recipeOf = (ingredient: string, step: string, length = LENGTH) =>
  `Ingredients\n${filled(ingredient, length / 2 - 20)}\nMethod\n${filled(step, length / 2 - 20)}`

const COOKBOOK = filled(
  'Soup\n\nServes 4\n\nIngredients\n2 onions, chopped\n400 g tomatoes\n1 l stock\nsalt\n\n' +
    'Method\n1. Fry the onions for 5 minutes.\n2. Add the rest and simmer for 20 minutes.\n\n',
)
const NOVEL = filled(
  'The widow sold bread and butter at the harbour. It rained for days.\n',
  MAX_FILE_TEXT_LENGTH,
)

async function addFile(note: NoteId, words: string, mime = 'text/plain'): Promise<string> {
  const id = newId()
  const kind = mime === 'application/pdf' ? 'pdf' : 'file'
  const addedAt = new Date().toISOString()
  const body = { id, kind, mime, byteSize: 1, inline: false, addedAt }
  const announced = await anna.ask(paths.files.upload(note), { method: 'POST', body })
  const { uploadUrl } = await announced.json()
  await fetch(uploadUrl, { method: 'PUT', body: 'x' })
  saveFileText(anna.rows, { id, noteId: note }, { words })
  return id
}

async function change(id: NoteId, content: string): Promise<void> {
  await anna.push({ entity: 'item', entityId: id, payload: { content, contentBase: 'Books' } })
  await settled(server, anna)
}

test.each([
  ['a PDF of 600,000 characters', 'application/pdf', 1, recipeOf('a\n', 'b\n', 3 * LENGTH)],
  ['text files of short lines', 'text/plain', 4, recipeOf('ab\n', 'ac\n')],
  ['text files of numbers', 'text/plain', 2, recipeOf('1\n', '½\n')],
  ['cookbooks', 'application/pdf', 10, COOKBOOK],
])(
  'the server keeps responding while it reads %s attached to a note',
  async (_what, mime, count, words) => {
    const note = await anna.note('Books')
    const longest = await longestWait(async () => {
      for (let file = 0; file < count; file++) await addFile(note, words, mime)
      await settled(server, anna)
      await change(note, 'More books')
      const listed = await anna.ask(paths.files.ofNote(note))
      expect((await listed.json()).attachments).toHaveLength(count)
    })
    expect(longest).toBeLessThan(MAX_BLOCKED_MS)
  },
)

test('the server keeps responding while it reads a note that is one very long recipe', async () => {
  const longest = await longestWait(async () => {
    await anna.note(recipeOf('200 g\nrice\n', 'a\n').slice(0, 60_000))
    await settled(server, anna)
  })
  expect(longest).toBeLessThan(MAX_BLOCKED_MS)
})

test.each([
  ['with many lines', NOVEL],
  ['on a single line', NOVEL.replaceAll('\n', ' ')],
])(
  'the server keeps responding while it searches books %s and answers questions about them',
  async (_what, words) => {
    const notes = [await anna.note('Books'), await anna.note('Other books')]
    for (const note of notes) await addFile(note, words)
    await settled(server, anna)
    const longest = await longestWait(async () => {
      const body = { q: 'bread butter' }
      const search = () => anna.ask(paths.search.byMeaning, { method: 'POST', body })
      const [answer] = await Promise.all([search(), search(), search()])
      const { results } = await answer.json()
      expect(results).toHaveLength(notes.length)
      for (const { id, sourceLocator } of results) {
        const opened = await anna.ask(paths.note.openHeldSource(id), {
          method: 'POST',
          body: { sourceLocator },
        })
        expect(await opened.json()).toMatchObject({ outcome: 'text' })
      }
      const conversation = await openTestConversation(anna)
      expect(await conversation.ask('Who sold bread and butter?')).toMatchObject({
        status: 'complete',
      })
    })
    expect(longest).toBeLessThan(MAX_BLOCKED_MS)
  },
)
