import { dayKeyInZone } from '@fendles/core/dates/zones'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type ChatQuestion, chatThreadResponseSchema, citationTag } from '@fendles/core/wire/chat'
import { changeSetsResponseSchema } from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { pictureOf } from '../files/reading/testFiles'
import { addReadPdf } from '../files/reading/testReadFile'
import { startTestSite } from '../links/testSite'
import {
  fendleOp,
  minutesFromNow,
  noteOp,
  openTestAccount,
  thingOp,
} from '../operations/testAccount'
import { openSharers } from '../sharing/testSharers'
import { startTestServer } from '../testServer'
import { openTestConversation } from './testConversation'

// This server has no AI model.
const site = await startTestSite()
const server = await startTestServer({ ownSites: [site.origin] })

/** The notes are on the fendles "Garden" and "Choir", but don't contain these names. */
async function openLibrary() {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  const [garden, choir, beds, otherBeds] = [newId(), newId(), newId(), newId()]
  const [hose, dinner, rehearsal, invoice] = [newId(), newId(), newId(), newId()]
  const note = (id: string, content: string) => noteOp(id, { content, source: 'text' })
  const on = (id: string, categoryId: string) => ({
    entity: 'item_category',
    entityId: id,
    payload: { categoryId },
  })
  await anna.push(
    fendleOp(garden, { name: 'Garden' }),
    fendleOp(choir, { name: 'Choir' }),
    fendleOp(beds, { name: 'Beds', parentId: garden }),
    fendleOp(otherBeds, { name: 'Beds', parentId: choir }),
    note(hose, 'The hose leaks at the *tap*'),
    note(dinner, 'Soup for twelve'),
    note(rehearsal, 'Rehearsals are on Thursday\nBring water'),
    note(invoice, 'The new pump cost 400 at https://pumps.example/all_prices'),
    on(hose, garden),
    on(dinner, choir),
    on(rehearsal, choir),
    on(invoice, garden),
  )
  return { anna, garden, choir, hose, dinner, rehearsal, invoice }
}

type Library = Awaited<ReturnType<typeof openLibrary>>

function stateOf({ anna: { rows } }: Library) {
  const live = Sql`"deleted_at" IS NULL`
  const tasks = rows.where(things, Sql`"kind" = 'task' AND ${live}`)
  return {
    notes: rows.where(notes, live).map(({ content, status }) => `${content} ${status}`),
    filings: rows
      .where(noteFilings, Sql`${live} AND "item_id" IN (SELECT "id" FROM "items" WHERE ${live})`)
      .map(({ item_id, category_id }) =>
        [rows.find(notes, item_id)?.content, rows.find(fendles, category_id)?.name].join(' on '),
      )
      .sort(),
    fendles: rows.where(fendles, live).map(({ name }) => name),
    tasks: tasks.map(({ name, due_on }) => `${name} ${due_on}`),
  }
}

const QUESTIONS: [
  question: string,
  words: string[],
  notes: (keyof Library)[],
  pointsAtThem?: true,
][] = [
  ['When does the choir rehearse?', ['are on Thursday Bring water'], ['rehearsal', 'dinner']],
  [
    'How much did the boiler cost?',
    [
      'None of your own notes says “boiler”',
      'https://pumps.example/all_prices',
      'I can’t search your calendar',
    ],
    ['invoice'],
  ],
  ['What leaks?', ['The hose leaks at the tap'], ['hose']],
  ['What was 400?', ['The new pump cost 400'], ['invoice']],
  ['Wann probt der Chor?', ['None of your own notes says “probt” or “chor”.'], []],
  ['Anything about zebras?', ['None of your own notes says “zebras”', 'I can’t search your'], []],
  ['What do I still have to buy?', ['I can’t search your calendar or shopping list'], []],
  ['Hello!', ['You can also write'], []],
  ['Summarize my garden notes', ['needs an AI provider'], []],
  // These aren't commands, or the server can't carry them out without a model.
  ['How do I file this under taxes?', ['None of your own notes says “taxes”'], []],
  ['Can you file this under Garden?', [], ['hose', 'invoice']],
  ['Don’t file this under Choir', [], ['rehearsal', 'dinner']],
  ['File this under', ['needs an AI provider'], []],
  ['File this under Choir\nand archive it', ['needs an AI provider'], []],
  ['Plan this', ['needs an AI provider'], []],
  ['Make a fendle for my trips', ['needs an AI provider'], []],
  ['Make a note', ['needs an AI provider'], []],
  ['Make a note: …', ['needs an AI provider'], []],
  ['Make a fendle …', ['needs an AI provider'], []],
  ['Make a fendle tomorrow', ['needs an AI provider'], []],
  ['Make a fendle Boats and file this under it', ['needs an AI provider'], []],
  ['Make a fendle Boats. File this there.', ['needs an AI provider'], []],
  ['Make a fendle Boats, but not yet', ['needs an AI provider'], []],
  ['Make a fendle Boats under Garden', ['needs an AI provider'], []],
  ['Make a fendle “Boats” and “Trips”', ['needs an AI provider'], []],
  ['I want to make a note: buy bread', [], []],
  // These contain words of commands, but only ask about notes.
  ['Plan for the pump', ['The new pump cost 400'], ['invoice']],
  ['Set list of the choir', ['Rehearsals are on Thursday'], ['rehearsal', 'dinner']],
  ['What is on my fendle Choir?', ['I found these notes'], ['rehearsal', 'dinner']],
  ['What did I file under Choir?', ['I found these notes on Choir'], ['rehearsal', 'dinner']],
  ['Plan for the rehearsals', ['Bring water'], ['rehearsal'], true],
]

test.each(QUESTIONS)(
  'answers "%s" and changes nothing',
  async (question, words, named, pointsAtThem) => {
    const library = await openLibrary()
    const before = stateOf(library)
    const talk = await openTestConversation(library.anna)
    const ids = named.map((name) => library[name]) as Library['hose'][]
    const answer = await talk.ask(question, pointsAtThem && { referencedItemIds: ids })
    for (const part of words) expect(answer.content).toContain(part)
    expect(answer.citations.map(({ itemId }) => itemId).sort()).toEqual(ids.sort())
    for (const id of ids) expect(answer.content).toContain(citationTag(id))
    expect(stateOf(library)).toEqual(before)
    expect([answer.status, answer.artifacts]).toEqual(['complete', {}])
  },
)

test.each([
  ['R&D'],
  ['C++'],
  ['One day'],
  ['Notes'],
  ['🍳'],
  ['Food/Drink'],
  ['Bread'],
  ['Été chez l’oncle', "ete chez l'oncle"],
])(
  'recognizes the fendle %s in a question, lists its newest notes, and files a note under it',
  async (name, typed = name) => {
    const { anna, garden } = await openLibrary()
    const [fendle, inner, elsewhere] = [newId(), newId(), newId()]
    const on = (id: string, categoryId: string) => ({
      entity: 'item_category',
      entityId: id,
      payload: { categoryId },
    })
    const ids = Array.from({ length: 12 }, () => newId())
    await anna.push(
      fendleOp(fendle, { name }),
      fendleOp(inner, { name: 'Older', parentId: fendle }),
      noteOp(elsewhere, { content: `Elsewhere: ${name}`, source: 'text' }),
      on(elsewhere, garden),
      ...ids.flatMap((id, n) => [
        noteOp(id, { content: `Number ${n}`, source: 'text' }),
        on(id, n === 0 ? inner : fendle),
      ]),
    )
    // Imported notes keep their old date.
    anna.rows.update(notes, ids.at(-1) ?? '', { created_at: '2015-03-01T10:00:00.000000Z' })
    const talk = await openTestConversation(anna)
    const { content, citations } = await talk.ask(`What did I save about ${typed}?`)
    expect(citations.map(({ itemId }) => itemId)).toEqual(ids.slice(1, -1).reverse())
    expect(content).toContain('has 2 more notes')
    const filed = await talk.ask(`File this under ${typed}`, { referencedItemIds: [elsewhere] })
    expect(filed.content).toContain('Filed under')
  },
)

test('lists notes that say the word before the others on a fendle with this name', async () => {
  const { anna, choir, garden, dinner, rehearsal } = await openLibrary()
  const [says, elsewhere] = [newId(), newId()]
  await anna.push(
    noteOp(says, { content: 'Choir outing on Friday', source: 'text' }),
    { entity: 'item_category', entityId: says, payload: { categoryId: choir } },
    noteOp(elsewhere, { content: 'The choir moved to the church', source: 'text' }),
    { entity: 'item_category', entityId: elsewhere, payload: { categoryId: garden } },
  )
  // Imported notes keep their old date.
  anna.rows.update(notes, says, { created_at: '2015-03-01T10:00:00.000000Z' })
  const talk = await openTestConversation(anna)
  const listed = async (question: string) =>
    (await talk.ask(question)).citations.map(({ itemId }) => itemId)
  expect(await listed('What did I save about Choir?')).toEqual([says, rehearsal, dinner])
  expect(await listed('Where is the choir?')).toEqual([says, elsewhere, rehearsal, dinner])
  expect((await talk.ask('Where is the choir?')).content).toContain('On Choir, you also have:')
})

test('names the file and the page that contain the words', async () => {
  const { anna } = await openLibrary()
  const id: NoteId = newId()
  await anna.push(noteOp(id, { content: '', source: 'text' }))
  await addReadPdf(anna, id, { filename: 'plan.pdf', pages: ['Weeks'] })
  const file = await addReadPdf(anna, id, {
    filename: 'gas.pdf',
    pages: ['Neon', 'Helium is light'],
  })
  const talk = await openTestConversation(anna)
  const { content, citations } = await talk.ask('What did I save about helium?')
  expect(content).toContain('**gas.pdf · Page 2**: Helium is light')
  expect(citations).toMatchObject([{ itemId: id, file: { id: file, page: 2 } }])
})

test('finds only notes saved on the days that the question asks about', async () => {
  const { anna, hose, dinner } = await openLibrary()
  for (const id of [hose, dinner]) {
    anna.rows.update(notes, id, { created_at: minutesFromNow(-24 * 60) })
  }
  const talk = await openTestConversation(anna)
  const ids = async (question: string) =>
    (await talk.ask(question)).citations.map(({ itemId }) => itemId)
  expect((await ids('What did I save yesterday?')).sort()).toEqual([hose, dinner].sort())
  expect(await ids('What did I save about soup yesterday?')).toEqual([dinner])
  expect(await ids('What did I save about soup today?')).toEqual([])
  const { content } = await talk.ask('What did I save 3 days ago?')
  expect(content).toBe('I found no note that you saved 3 days ago.')
})

test('names a note first if the question contains its title', async () => {
  const { anna } = await openLibrary()
  const id = newId()
  const about = (content: string) => noteOp(newId(), { content, source: 'text' })
  await anna.push(
    noteOp(id, { title: 'Marshall Plan', content: 'Aid for Europe', source: 'text' }),
    ...Array.from({ length: 6 }, (_, n) => about(`${n}: Marshall wrote about the cost`)),
  )
  const talk = await openTestConversation(anna)
  const { citations } = await talk.ask('How much did the Marshall Plan cost?')
  expect(citations[0]?.itemId).toBe(id)
})

test('searches for names with symbols, such as AT&T and C++, as one word', async () => {
  const { anna } = await openLibrary()
  await anna.push(noteOp(newId(), { content: 'at&t raised its prices', source: 'text' }))
  const talk = await openTestConversation(anna)
  expect((await talk.ask('What did I save about AT&T?')).content).toContain('at&t raised')
  expect((await talk.ask('Anything about C++?')).content).toContain(
    'None of your own notes says “C++”',
  )
})

test('adds what notes say about a month without tasks and events', async () => {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  await anna.push(noteOp(newId(), { content: 'Race on 9 May', source: 'text' }))
  const conversation = await openTestConversation(anna)
  const { content } = await conversation.ask('What do I have in May?')
  expect(content).toMatch(
    /^You have no tasks or events in May\.\n\nI found this note:\n\n- Race on/,
  )
})

test('cites a note without text by its title', async () => {
  const { anna, garden } = await openLibrary()
  const id = newId()
  await anna.push(noteOp(id, { title: 'Shed keys', content: '', source: 'text' }))
  const talk = await openTestConversation(anna)
  const cited = [{ itemId: id, snippet: 'Shed keys' }]
  expect((await talk.ask('Where are the shed keys?')).citations).toEqual(cited)
  expect((await talk.ask('Where are they?', { referencedItemIds: [id] })).citations).toEqual(cited)
  await anna.push({ entity: 'item_category', entityId: id, payload: { categoryId: garden } })
  const { citations } = await talk.ask('What did I save about Garden?')
  expect(citations).toContainEqual(cited[0])
})

test.each([
  ['shows a note’s title before its text', 'Tea', '- **Tea**: Team meeting on Friday'],
  ['leaves out a title that the text begins with', 'Team', '- Team meeting on Friday'],
  [
    'shortens a long title',
    'Tea '.repeat(50),
    `- **${'Tea '.repeat(30).trim()}…**: Team meeting on Friday`,
  ],
])('%s', async (_what, title, line) => {
  const { anna } = await openLibrary()
  await anna.push(noteOp(newId(), { title, content: 'Team meeting on Friday', source: 'text' }))
  const talk = await openTestConversation(anna)
  expect((await talk.ask('When is the meeting?')).content).toContain(line)
})

test('quotes the text below a heading', async () => {
  const { anna } = await openLibrary()
  const content = 'We have two boats\n\n## Safety rules\n\n- Never row alone\n- Wear a vest'
  await anna.push(noteOp(newId(), { title: 'Boats', content, source: 'text' }))
  const talk = await openTestConversation(anna)
  const { content: answer } = await talk.ask('What are the safety rules?')
  expect(answer).toContain('Safety rules: Never row alone Wear a vest')
})

test('quotes the stars of formulas', async () => {
  const { anna } = await openLibrary()
  const content = 'A = c*Q\nt* = 1'
  await anna.push(noteOp(newId(), { title: 'Damping', content, source: 'text' }))
  const talk = await openTestConversation(anna)
  const { content: answer } = await talk.ask('What did I save about damping?')
  expect(markdownToPreviewText(answer)).toContain('Damping: A = c*Q t* = 1')
})

test('finds a note by the address of its link', async () => {
  const talk = await openTestConversation((await openLibrary()).anna)
  const answer = () => talk.ask('Anything from example?')
  // Polls because the server reads links only after the note is saved.
  await expect
    .poll(async () => (await answer()).content)
    .toContain('I found this note:\n\n- The new pump')
})

test('scales the amounts in a recipe to the servings that the person chose', async () => {
  const { anna } = await openLibrary()
  const recipeId = newId()
  const attributes = { servings: 4, ingredients: [{ text: '2 eggs' }], steps: ['Beat 2 eggs.'] }
  await anna.push(thingOp(recipeId, { kind: 'recipe', name: 'Omelette', attributes: {} }))
  await anna.push(thingOp(recipeId, { attributes, expectedFields: { attributes: {} } }))
  const answer = await anna.ask(paths.chat.threads, { method: 'POST', body: { recipeId } })
  const { thread } = chatThreadResponseSchema.parse(await answer.json())
  const talk = await openTestConversation(anna, thread.id)
  const recipeView = { cookingServings: 8, units: 'metric' } as const
  const { content } = await talk.ask('When do the eggs go in?', { recipeView })
  expect(content).toBe('- 4 eggs\n- Beat 4 eggs.')
  const forTwelve = await talk.ask('How much for 12 people?', { recipeView })
  expect(forTwelve.content).toBe('- 6 eggs')
})

const COMMANDS: [message: string, words: string, changes: (state: State) => void][] = [
  [
    'File this under choirs.',
    'Filed under Choir',
    ({ filings }) => expect(filings).toContain('The hose leaks at the *tap* on Choir'),
  ],
  [
    'please file it under “Choir / Beds”!',
    'Filed under Beds',
    ({ filings }) => expect(filings).toContain('The hose leaks at the *tap* on Beds'),
  ],
  [
    'Plan this for today',
    'Planned: ',
    ({ tasks }) =>
      expect(tasks).toEqual([`The hose leaks at the tap ${dayKeyInZone(new Date(), 'UTC')}`]),
  ],
  // "File @Hose, @Tap and @Soil under Choir" and "Plan @Hose for today" arrive without the names of the notes.
  [
    'File, and under Choir',
    'Filed under Choir',
    ({ filings }) => expect(filings).toContain('The hose leaks at the *tap* on Choir'),
  ],
  ['Plan for today', 'Planned: ', ({ tasks }) => expect(tasks).toHaveLength(1)],
  [
    'Make a note: Two *new* taps\n- brass',
    'Here is your new note',
    (state) => expect(state.notes).toContain('Two *new* taps\n- brass open'),
  ],
  [
    'Make a fendle Boats',
    'a fendle called Boats',
    (state) => expect(state.fendles).toContain('Boats'),
  ],
  [
    'Make a fendle called “Life under water”',
    'a fendle called Life under water',
    (state) => expect(state.fendles).toContain('Life under water'),
  ],
  [
    'Make a fendle St. Moritz',
    'a fendle called St. Moritz',
    (state) => expect(state.fendles).toContain('St. Moritz'),
  ],
]

type State = ReturnType<typeof stateOf>

test.each(COMMANDS)('carries out "%s" and undoes it', async (message, words, check) => {
  const library = await openLibrary()
  const before = stateOf(library)
  const talk = await openTestConversation(library.anna)
  const answer = await talk.ask(message, { referencedItemIds: [library.hose] })
  expect(answer.content).toContain(words)
  check(stateOf(library))
  const [done] = answer.artifacts.actions ?? []
  expect(done?.action.status).toBe('applied')
  await library.anna.ask(paths.librarian.undoAction(done?.undoToken ?? ''), { method: 'POST' })
  await expect.poll(() => stateOf(library)).toEqual(before)
  // Other devices see the undone change too.
  const [, updatedAnswer] = await talk.messages()
  expect(updatedAnswer?.artifacts.actions?.[0]?.action.status).toBe('undone')
})

const PROBLEMS: [message: string, words: string, rest?: Partial<ChatQuestion>][] = [
  ['File this under Boats', 'You have no fendle called “Boats”'],
  ['File this under Beds', 'Which one do you mean, “Garden › Beds” or “Choir › Beds”'],
  ['File this under Inbox', 'Only notes that fit no other fendle'],
  ['Plan this for someday', 'which day “someday” is'],
  ['Plan this for Friday or Saturday', 'which day'],
  ['Make a fendle Garden', 'There is already a fendle named Garden'],
  ['File this under Choir', 'which note you mean', { referencedItemIds: [] }],
  ['File this under Choir', 'which note you mean', { referencedItemIds: [newId()] }],
]

test.each(PROBLEMS)('changes nothing for "%s" and answers "%s"', async (message, words, rest) => {
  const library = await openLibrary()
  const before = stateOf(library)
  const talk = await openTestConversation(library.anna)
  const answer = await talk.ask(message, { referencedItemIds: [library.hose], ...rest })
  expect(answer.content).toContain(words)
  expect(answer.content).toContain('Nothing was changed')
  expect(stateOf(library)).toEqual(before)
})

test('“this” means the note that the last answer cited, unless it cited several', async () => {
  const library = await openLibrary()
  const talk = await openTestConversation(library.anna)
  await talk.ask('What leaks?')
  await talk.ask('File this under Choirboys')
  expect((await talk.ask('File this under Choir')).content).toContain('Filed under Choir')
  expect((await talk.ask('Plan this for tomorrow')).content).toContain('Planned')
  // Changes the note's existing task instead of creating another.
  await talk.ask('Plan this for today')
  expect(stateOf(library).tasks).toEqual([
    `The hose leaks at the tap ${dayKeyInZone(new Date(), 'UTC')}`,
  ])
  await talk.ask('When does the choir rehearse?')
  expect((await talk.ask('File this under Garden')).content).toContain('which note you mean')
})

test('doesn’t guess which of a note’s open tasks to plan', async () => {
  const library = await openLibrary()
  const { anna, hose } = library
  for (const id of [newId(), newId()]) {
    const link = { entity: 'item_entity', entityId: hose, payload: { entityId: id } }
    await anna.push(thingOp(id, { kind: 'task', name: 'Mend it', state: 'open' }), link)
  }
  const before = stateOf(library)
  const talk = await openTestConversation(anna)
  const answer = await talk.ask('Plan this for Friday', { referencedItemIds: [hose] })
  expect(answer.content).toContain('several open tasks')
  expect(stateOf(library)).toEqual(before)
})

test('asks before showing a note to others, and reads nobody else’s notes', async () => {
  const { nora, elias } = await openSharers(server)
  for (const person of [nora, elias]) await person.allowAi()
  const shared = await nora.fendle('Holiday')
  await nora.share({ kind: 'fendle', id: shared }, elias, 'editor')
  await elias.answer()
  const diary = await nora.note('Dear diary, the boat leaks')
  const boat = await nora.note('The boat leaves at nine', shared)
  const talk = await openTestConversation(nora)
  const answer = await talk.ask('File this under Holiday', { referencedItemIds: [diary] })
  expect(answer.artifacts).toMatchObject({ changeSets: [{ actionCount: 1 }] })
  expect(answer.content).toContain('Other people would see the changes below')
  expect(answer.artifacts.actions).toBeUndefined()
  expect(
    nora.rows.where(noteFilings, Sql`"item_id" = ? AND "category_id" = ?`, diary, shared),
  ).toEqual([])

  // Asking twice leaves one suggestion, and deleting the conversation removes it.
  const waiting = async () => {
    const sets = await (await nora.ask(paths.librarian.changeSets)).json()
    return changeSetsResponseSchema.parse(sets).changeSets.map((set) => set.openActionCount)
  }
  await talk.ask('File this under Holiday', { referencedItemIds: [diary] })
  expect(await waiting()).toEqual([1])
  await nora.ask(paths.chat.thread(talk.id), { method: 'DELETE' })
  expect(await waiting()).toEqual([])

  const others = await openTestConversation(elias)
  const own = await elias.note('Pack the tent')
  await expect.poll(() => elias.sees()).toMatchObject({ 'The boat leaves at nine': 'editor' })
  const found = await others.ask('Where is the tent?')
  expect(found.content).toContain('I didn’t look in notes that others share with you.')
  await elias.push({
    entity: 'item_category',
    entityId: own,
    payload: { categoryId: shared },
  })
  const saved = await others.ask('What did I save about Holiday?')
  expect(saved.citations).toMatchObject([{ itemId: own }])
  const filed = await others.ask('File this under Holiday', { referencedItemIds: [own] })
  expect(filed.content).toContain('“Holiday” belongs to somebody else')
  expect((await others.ask('When does the boat leave?')).citations).toEqual([])
  const pointed = await others.ask('When does it leave?', { referencedItemIds: [boat] })
  expect(pointed.content).toContain('I only read your own notes')
})

test('reads a photo, also for a repeated or follow-up question', { timeout: 60_000 }, async () => {
  const { anna } = await openLibrary()
  const talk = await openTestConversation(anna)
  const data = pictureOf('The oven needs an hour').toString('base64')
  const photo = { kind: 'image', mediaType: 'image/png', name: 'page.png', data } as const
  await talk.ask('What does it say?', { attachment: photo })
  await talk.ask('What does it say?')
  await talk.ask('How long does the oven need?')
  const [question, ...rest] = await talk.messages()
  expect(question?.artifacts.attachment).toEqual({ kind: 'image', name: 'page.png' })
  const answers = rest.filter(({ role }) => role === 'assistant')
  for (const { content } of answers) expect(content).toContain('> The oven needs an hour')
})

test('a retried question keeps its own file, even if another file was attached since', async () => {
  const { anna } = await openLibrary()
  const talk = await openTestConversation(anna)
  const file = (name: string, text: string) => ({ kind: 'text', name, text }) as const
  const { id: retryOf } = await talk.ask('What is it?', { attachment: file('a.txt', 'Heron') })
  await talk.ask('And here?', { attachment: file('b.txt', 'Stork') })
  const { content } = await talk.ask('What is it?', { retryOf })
  expect(content).toContain('> Heron')
  const questions = (await talk.messages()).filter(({ role }) => role === 'user')
  expect(questions.at(-1)?.artifacts.attachment).toEqual({ kind: 'text', name: 'a.txt' })
})

test('only opens web pages whose address the person wrote', async () => {
  const { anna } = await openLibrary()
  const openedPages: string[] = []
  const page = (name: string, words: string) =>
    site.pages.set(name, (response) => {
      openedPages.push(name)
      response.setHeader('content-type', 'text/html').end(`<title>Taps</title><p>${words}</p>`)
    })
  page('/taps', `A tap that drips needs a new washer. More stands at ${site.origin}/more`)
  page('/more', 'Secret')
  const talk = await openTestConversation(anna)
  const answer = await talk.ask(`What does ${site.origin}/taps say?`)
  expect(answer.content).toContain('A tap that drips needs a new washer')
  expect(answer.artifacts.webSources).toEqual([{ url: `${site.origin}/taps`, title: 'Taps' }])
  expect((await talk.ask(`And ${site.origin}/gone?`)).content).toContain('I couldn’t read')
  expect(openedPages).toEqual(['/taps'])
})
