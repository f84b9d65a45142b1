import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, newId } from '@fendles/core/ids/recordId'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from '../ai/testProvider'
import { startTestSite, type TestSite } from '../links/testSite'
import { noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'
import { MAX_MENTIONS } from './mention'
import { mentionsInText } from './mentionsInText'

const FILM = `<html><head><title>Playtime (1967)</title><script type="application/ld+json">
  {"@type": "Movie", "name": "Playtime", "datePublished": "1967-12-16",
    "director": {"@type": "Person", "name": "Jacques Tati"}}
</script></head><body><p>Glass doors and a party.</p></body></html>`

let site: TestSite
let provider: TestProvider
let server: TestServer
let serverWithModel: TestServer
let anna: TestAccount

beforeAll(async () => {
  site = await startTestSite()
  site.pages.set('/film', FILM)
  provider = await startTestProvider()
  server = await startTestServer({ ownSites: [site.origin] })
  serverWithModel = await startTestServer({ ai: provider.settings })
})
afterAll(async () => {
  await server.stop()
  await serverWithModel.stop()
  await site.stop()
  provider.stop()
})
beforeEach(async () => {
  anna = await openAccountWithAi(server)
})

async function openAccountWithAi(where: TestServer): Promise<TestAccount> {
  const account = await openTestAccount(where)
  await account.allowAi()
  return account
}

async function write(who: TestAccount, content: string): Promise<string> {
  const id = newId()
  await who.push(noteOp(id, { content, source: 'text' }))
  return id
}

function named(who: TestAccount, noteId: string) {
  return who.rows
    .where(named_things, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
    .sort((a, b) => (a.ordinal ?? 0) - (b.ordinal ?? 0))
}

const stateOf = (who: TestAccount, id: string) =>
  named(who, id).map(({ said_as, kind, status }) => [said_as, kind, status])

test.each([
  ['a Markdown link', 'See [the old map](https://a.example/map).', ['the old map']],
  ['an open bracket', 'Two [or [the map](https://a.example/map)', ['the map']],
  [
    'an “@” in a link',
    'Ask ines@casa.example or https://x@a.example',
    ['ines@casa.example', 'https://x@a.example'],
  ],
  ['backticks that don’t begin code', 'Five ` tall, ```https://a.example', ['https://a.example']],
])('finds links and e-mail addresses in a text with %s', (_what, text, expected) => {
  const found = mentionsInText(text, [])
  expect(found.map(({ saidAs }) => saidAs)).toEqual(expected)
  for (const { saidAs, at } of found) expect(text.slice(at.charStart, at.charEnd)).toBe(saidAs)
})

test.each([
  ['the note’s own source', 'From https://source.example/a/?utm_source=b'],
  ['code', 'Run `curl https://a.example` and\n```\nmail a@b.example\n```'],
  ['prices and handles', 'Two @home, 3 @ 5 kr, a@b'],
])('doesn’t treat %s as mentions', (_what, text) => {
  expect(mentionsInText(text, ['https://source.example/a'])).toEqual([])
})

test('finds only the first links of a long list', () => {
  const links = Array.from({ length: 300 }, (_, page) => `https://a.example/${page % 200}`)
  const found = mentionsInText(links.join(' '), [])
  expect(found.map(({ saidAs }) => saidAs)).toEqual(links.slice(0, MAX_MENTIONS))
})

test('saves a film that a note links to, and connects the two for as long as the note mentions it', async () => {
  const source = `${site.origin}/first`
  const text = `${source} says: watch [this](${site.origin}/film), ask a@b.example`
  const id = await write(anna, text)
  await expect
    .poll(() => stateOf(anna, id))
    .toEqual([
      ['this', 'film_show', 'found'],
      ['a@b.example', 'other', 'found'],
    ])
  const [film] = named(anna, id)
  expect(JSON.parse(film?.match ?? '')).toMatchObject({
    title: 'Playtime',
    creator: 'Jacques Tati',
  })
  const thing = anna.rows.find(things, film?.entity_id ?? '')
  expect(thing).toMatchObject({ name: 'Playtime', kind: 'movie_tv', created_by: 'llm' })
  expect(JSON.parse(thing?.attributes ?? '')).toMatchObject({ year: 1967, subtype: 'film' })

  const links = () => anna.rows.where(thingLinks, Sql`"deleted_at" IS NULL`).length
  await anna.push(noteOp(id, { content: source, contentBase: text }))
  await expect.poll(links).toBe(0)
  await anna.push(noteOp(id, { content: text, contentBase: source }))
  await expect.poll(links).toBe(1)

  site.pages.set('/same-film', FILM)
  const wordsAndLinks = () => [named(anna, id).map(({ said_as }) => said_as), links()]
  const replaced = `${source} says: watch [it](${site.origin}/same-film)`
  await anna.push(noteOp(id, { content: replaced, contentBase: text }))
  await expect.poll(wordsAndLinks).toEqual([['it'], 1])
  const both = `${replaced} or [this](${site.origin}/film)`
  await anna.push(noteOp(id, { content: both, contentBase: replaced }))
  await expect.poll(wordsAndLinks).toEqual([['it', 'this'], 1])
  await anna.push(noteOp(id, { content: replaced, contentBase: both }))
  await expect.poll(wordsAndLinks).toEqual([['it'], 1])
})

test('if a note is deleted while its links are being read, reads them after it is restored', async () => {
  let answer = () => {}
  site.pages.set('/late', (response) => {
    answer = () => response.setHeader('content-type', 'text/html').end(FILM)
    site.pages.set('/late', FILM)
  })
  const id = await write(anna, `${site.origin}/first says: watch [this](${site.origin}/late)`)
  await expect.poll(() => site.pages.get('/late')).toBe(FILM)
  await anna.push(noteOp(id, {}, { op: 'delete' }))
  answer()
  const jobs = server.context.db.prepare(Sql`SELECT 1 FROM jobs WHERE subject = ?`)
  await expect.poll(() => jobs.all(id)).toEqual([])
  await anna.push(noteOp(id, {}))
  await expect
    .poll(() => stateOf(anna, id), { timeout: 10_000 })
    .toEqual([['this', 'film_show', 'found']])
})

test('remembers that a mention was rejected or removed, even if its text is deleted and written again', async () => {
  const link = 'https://unknown.invalid/page'
  const text = `First https://first.invalid/a, then ${link} and ines@casa.example`
  const id = await write(anna, text)
  await expect
    .poll(() => stateOf(anna, id).map(([, , status]) => status))
    .toEqual(['found', 'found'])
  const judge = (entityId = '', payload: object) =>
    anna.push({ entity: 'named_thing_verdict', entityId, payload })
  const [page, email] = named(anna, id)
  await judge(page?.id, { verdict: 'rejected', url: link })
  await judge(email?.id, { verdict: 'removed' })

  const verdicts = () => named(anna, id).map(({ verdict, status }) => [verdict, status])
  const judged = [
    ['rejected', 'none'],
    ['removed', 'found'],
  ]
  expect(verdicts()).toEqual(judged)
  await anna.push(noteOp(id, { content: 'Empty', contentBase: text }))
  await expect.poll(verdicts).toEqual([])
  await anna.push(noteOp(id, { content: text, contentBase: 'Empty' }))
  await expect.poll(verdicts).toEqual(judged)

  await judge(page?.id, { verdict: 'cleared', url: link })
  expect(verdicts()[0]).toEqual([null, 'found'])
})

test('lists Wi-Fi passwords and phone numbers from QR codes in a picture', async () => {
  const id = await write(anna, 'From the café')
  const findings = [
    { kind: 'wifi', via: 'qr', raw: '', ssid: 'Haga', security: 'WPA', password: 'kanelbulle' },
    { kind: 'contact', via: 'qr', raw: '', name: 'Inês', phone: '+351 21 00', email: '', org: '' },
    { kind: 'raw', via: 'qr', raw: 'nothing' },
  ]
  const body = {
    id: newId(),
    kind: 'image',
    mime: 'image/png',
    byteSize: 3,
    inline: false,
    addedAt: isoNow(),
    findings,
  }
  const { uploadUrl } = await (
    await anna.ask(paths.files.upload(idFrom(id)), { method: 'POST', body })
  ).json()
  await fetch(uploadUrl, { method: 'PUT', body: 'abc' })
  await expect.poll(() => named(anna, id)).toHaveLength(2)
  const matches = named(anna, id).map(({ match, at }) => [JSON.parse(match ?? ''), at])
  expect(matches).toEqual([
    [{ site: 'Wi-Fi', code: 'kanelbulle' }, '{"photo":1}'],
    [{ url: 'tel:+3512100', creator: 'Inês' }, '{"photo":1}'],
  ])
})

test('finds books and people with a model, but only those in the note, and none twice', async () => {
  const eva = await openAccountWithAi(serverWithModel)
  let questions = 0
  provider.answer = (_material, question) => {
    // Filing and finding keywords also ask the model.
    if (question === 'filing')
      return { fendle_paths: [], new_fendle: null, confidence: 0, title: '' }
    if (question === 'taxonomy') return { values: [], cuisine: null, meal_type: null }
    questions++
    return {
      things: [
        { words: 'The Summer Book', kind: 'book', details: null },
        { words: 'Lovisa', kind: 'person', details: null },
        { words: 'Moominland', kind: 'book', details: null },
      ],
      tasks: [],
    }
  }
  const text = 'Book circle: The Summer Book. Lovisa brings cake'
  const id = await write(eva, text)
  const jobs = serverWithModel.context.db.prepare(
    Sql`SELECT 1 FROM jobs WHERE account = ? AND kind <> 'wait_for_night'`,
  )
  const jobsDone = () => expect.poll(() => jobs.all(eva.userId)).toEqual([])
  const linked = () =>
    eva.rows
      .where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
      .map(({ entity_id, anchor_text }) => [eva.rows.find(things, entity_id)?.kind, anchor_text])
      .sort()
  await expect.poll(linked).toEqual([
    ['book', expect.stringContaining('The Summer Book')],
    ['person', expect.stringContaining('Lovisa')],
  ])
  expect(stateOf(eva, id)).toEqual([['The Summer Book', 'book', 'none']])

  // The person completes Lovisa's name and continues writing.
  const people = () => eva.rows.where(things, Sql`"kind" = ?`, 'person')
  const lovisa = people()[0]?.id ?? ''
  await eva.push(
    { entity: 'entity', entityId: lovisa, op: 'upsert', payload: { name: 'Lovisa Ek' } },
    noteOp(id, { content: `${text}.`, contentBase: text }),
  )
  await expect.poll(() => questions).toBe(2)
  await jobsDone()
  expect(people().map(({ name }) => name)).toEqual(['Lovisa Ek'])
  expect(linked()).toHaveLength(2)

  // The person removes Lovisa from the note and continues writing. She isn't added again.
  const unlink = { entity: 'item_entity', entityId: id, payload: { entityId: lovisa } }
  await eva.push(
    { ...unlink, op: 'delete' },
    noteOp(id, { content: `${text}!`, contentBase: `${text}.` }),
  )
  await expect.poll(() => questions).toBe(3)
  await jobsDone()
  expect(linked()).toHaveLength(1)
  expect(stateOf(eva, id)).toHaveLength(1)

  await eva.push(noteOp(id, { content: 'Book circle', contentBase: `${text}!` }))
  await expect.poll(() => [stateOf(eva, id), linked()]).toEqual([[], []])
  await eva.push(noteOp(id, { content: text, contentBase: 'Book circle' }))
  await expect.poll(linked).toHaveLength(1)
  expect(stateOf(eva, id)).toHaveLength(1)
})

test.each([
  ['“Anna” before “Ann”', 'Anna called, and Ann (from work)', 'Ann', 17],
  ['a name after a letter that becomes two in lower case', 'İzmir、東京タワーへ', '東京タワー', 6],
])('links the right part of a text with %s', async (_what, text, words, start) => {
  const eva = await openAccountWithAi(serverWithModel)
  provider.answer = (material) => {
    if (!material.startsWith(text))
      return { fendle_paths: [], new_fendle: null, confidence: 0, title: '' }
    return { things: [{ words, kind: 'person', details: null }], tasks: [] }
  }
  const id = await write(eva, text)
  const starts = () =>
    eva.rows.where(thingLinks, Sql`"item_id" = ?`, id).map(({ anchor_start }) => anchor_start)
  await expect.poll(starts).toEqual([start])
})

test('reads details of a thing with a model, but only those in the note', async () => {
  const eva = await openAccountWithAi(serverWithModel)
  const text = 'New kettle in moss green, serial 88-B, warranty until June 2028'
  const details = {
    season: null,
    episode: null,
    variant: 'moss green',
    serial_number: '99-C',
    warranty_until: '2028-06-30',
  }
  provider.answer = (material) => {
    if (!material.startsWith(text))
      return { fendle_paths: [], new_fendle: null, confidence: 0, title: '' }
    return { things: [{ words: 'kettle', kind: 'product', details }], tasks: [] }
  }
  await write(eva, text)
  const kettle = () => eva.rows.where(things, Sql`"kind" = ?`, 'product')[0]
  await expect.poll(kettle).toBeTruthy()
  expect(JSON.parse(kettle()?.attributes ?? '')).toEqual({
    variants: ['moss green'],
    warrantyUntil: '2028-06-30',
  })
})
