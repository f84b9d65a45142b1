import { noteSourceOf } from '@fendles/client/reads/notes/noteSource'
import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { keep_offers, note_sources, note_text_changes } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { askKeepOfferResponseSchema } from '@fendles/core/wire/keepOffers'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startTestProvider, type TestProvider } from '../ai/testProvider'
import { startTestSite, type TestSite } from '../links/testSite'
import { fendleOp, noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { kept_pictures, source_words } from '../storage/serverTables'
import { startTestServer, type TestServer } from '../testServer'

const FIRST_WORDS = [
  'Cold dough ferments slowly. It gives the yeast all the time that it needs.',
  'Warm dough hurries, and one tastes that in the loaf.',
]
const MORE = 'There is more to say about bread than one thinks. '.repeat(8).trim()
const PARAGRAPHS = FIRST_WORDS.map((words) => `${words} ${MORE}`)
const PAGE = `<html lang="en"><head>
  <meta property="og:title" content="Why dough [slowly] rises">
  <meta property="og:description" content="A letter about patience">
  <meta property="og:type" content="article">
  <meta property="og:image" content="/loaf.png">
</head><body><article>${PARAGRAPHS.map((text) => `<p>${text}</p>`).join('')}</article></body></html>`
/** Only the header of a picture of three by two pixels. */
const PICTURE = 'GIF89a\x03\0\x02\0'

let site: TestSite
let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  site = await startTestSite()
  server = await startTestServer({ ownSites: [site.origin] })
})
afterAll(async () => {
  await server.stop()
  await site.stop()
})
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
  site.pages.set('/bread', PAGE)
  site.pages.set('/loaf.png', (response) =>
    response.setHeader('content-type', 'image/gif').end(PICTURE),
  )
})

test('reads the page of a note that is only a link, and adds the page’s title', async () => {
  const link = `${site.origin}/bread`
  const id = await save(link)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  const source = asRead(id)
  expect(source).toMatchObject({
    url: link,
    kind: 'article',
    title: 'Why dough [slowly] rises',
    readStatus: 'read',
  })
  expect(source?.summary?.keyPoints.map(({ text }) => text)).toEqual(FIRST_WORDS)
  const [picture] = source?.media ?? []
  const originalUrl = `${site.origin}/loaf.png`
  expect(picture).toMatchObject({ status: 'stored', originalUrl, width: 3, height: 2 })
  expect(await textAt(picture?.url ?? '')).toBe(PICTURE)

  const note = anna.rows.find(notes, id)
  expect(note).toMatchObject({
    content: `[Why dough \\[slowly\\] rises](${link})`,
    source_url: link,
    source_status: 'enriched',
  })
  const [change] = anna.rows.where(note_text_changes, Sql`"item_id" = ?`, id)
  expect(change).toMatchObject({ kind: 'link_named', before_content: link })

  await anna.push({ entity: 'item', entityId: id, op: 'delete', payload: {} })
  expect((await fetch(picture?.url ?? '')).status).toBe(404)
})

test('files a link by what its page is about', async () => {
  const dough = newId()
  await anna.push(fendleOp(dough, { name: 'Dough', parentId: null }))
  const isFiled = Promise.withResolvers<void>()
  site.pages.set('/bread', async (response) => {
    await isFiled.promise
    response.setHeader('content-type', 'text/html').end(PAGE)
  })
  const id = await save(`${site.origin}/bread`)
  const fendlesOfNote = () =>
    anna.rows
      .where(noteFilings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
      .map(({ category_id }) => category_id)
  await expect.poll(fendlesOfNote).toEqual([anna.inboxId])
  isFiled.resolve()
  await expect.poll(fendlesOfNote).toEqual([dough])
})

test('adds no title if the note contains more than the link, or if the person has removed the title before', async () => {
  const link = `${site.origin}/bread`
  const bare = await save(link)
  for (const words of [`Read ${link}`, `${link}\n#dinner #winter`]) {
    const typed = await save(words)
    await expect.poll(() => sourceOf(typed)?.read_status).toBe('read')
    expect(anna.rows.find(notes, typed)?.content).toBe(words)
  }
  await expect.poll(() => sourceOf(bare)?.read_status).toBe('read')
  const [change] = anna.rows.where(note_text_changes, Sql`"item_id" = ?`, bare)
  const payload = { undoneAt: '2026-05-01T10:00:00.000000Z' }
  await anna.push({ entity: 'note_text_change', entityId: change?.id ?? '', payload })
  await anna.ask(paths.note.retrySource(bare), { method: 'POST' })
  await expect.poll(() => sourceOf(bare)?.read_status).toBe('read')
  expect(anna.rows.find(notes, bare)?.content).toBe(`${site.origin}/bread`)
})

test('reports that a page is gone, and a retry reads the page once it is back', async () => {
  site.pages.delete('/bread')
  const id = await save(`${site.origin}/bread`)
  await expect
    .poll(() => sourceOf(id))
    .toMatchObject({
      read_status: 'failed',
      failure_code: 'not_found',
    })
  expect(anna.rows.find(notes, id)?.source_status).toBe('fetch_failed:http_404')
  site.pages.set('/bread', PAGE)
  expect((await anna.ask(paths.note.retrySource(idFrom(id)), { method: 'POST' })).status).toBe(200)
  await expect.poll(() => sourceOf(id)).toMatchObject({ read_status: 'read', failure_code: null })
})

test('opens no link before the person allows AI', async () => {
  await anna.allowAi('declined')
  const visited = vi.fn()
  site.pages.set('/quiet', (response) => {
    visited()
    response.setHeader('content-type', 'text/html').end('<title>A quiet place</title>')
  })
  const id = await save(`${site.origin}/quiet`)
  const job = { kind: 'read_note', account: anna.userId, subject: id } as const
  await server.context.sources.readSource(job, new AbortController().signal)
  expect([await opened(id), visited.mock.calls]).toEqual(['ai_off', []])
  const retry = await anna.ask(paths.note.retrySource(idFrom(id)), { method: 'POST' })
  expect(await retry.json()).toMatchObject({ error: 'ai_consent_required' })
  await anna.allowAi()
  await expect.poll(() => sourceOf(id)?.title).toBe('A quiet place')
})

test('deletes what was read from a page if AI is off when the page is read again', async () => {
  const id = await save(`${site.origin}/bread`)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  await anna.allowAi('declined')
  server.context.sources.readAgain(anna.userId, id)
  expect(asRead(id)?.readStatus).toBe('reading')
  await expect.poll(() => sourceOf(id)?.deleted_at).toBeTruthy()
  await anna.allowAi()
  await expect.poll(() => sourceOf(id)).toMatchObject({ read_status: 'read', deleted_at: null })
})

test('reads the link of an imported note only when somebody opens the note', async () => {
  const id = await save(`${site.origin}/bread`, 'import')
  const job = { kind: 'read_note', account: anna.userId, subject: id } as const
  await server.context.sources.readSource(job, new AbortController().signal)
  expect(sourceOf(id)).toBe(undefined)
  expect(await opened(id)).toBe('reading')
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  expect([await opened(id), await opened(await save('Only words')), await opened(newId())]).toEqual(
    ['already_read', 'not_needed', undefined],
  )
})

test.each(['allowed', 'declined'] as const)(
  'reads a page again whose text and picture the server has lost, as soon as AI is allowed: %s',
  async (consent) => {
    const id = await save(`${site.origin}/bread`)
    await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
    await anna.allowAi(consent)
    const shownPicture = () => asRead(id)?.media[0]?.url ?? ''
    anna.rows.remove(source_words, id)
    for (const picture of anna.rows.where(kept_pictures, Sql`"note_id" = ?`, id)) {
      anna.rows.remove(kept_pictures, picture.id)
    }
    expect((await fetch(shownPicture())).status).toBe(404)
    const { id: _, ...data } = sourceOf(id) ?? {}
    const body = { after: 0, rows: [{ table: note_sources.name, id, data }] }
    await anna.ask(paths.sync.lostRows, { method: 'POST', body })
    if (consent === 'declined') await anna.allowAi()
    await expect.poll(() => textAt(shownPicture())).toBe(PICTURE)
    expect(anna.rows.find(source_words, id)?.blocks).toContain(FIRST_WORDS[0])
  },
)

test('if a page whose text the server has lost now asks for a sign-in, keeps what else was read from it', async () => {
  const id = await save(`${site.origin}/bread`)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  const before = sourceOf(id)
  anna.rows.remove(source_words, id)
  site.pages.set('/bread', '<title>Sign in</title><p>Please sign in.</p>')
  await anna.allowAi('declined')
  await anna.allowAi()
  await expect.poll(() => sourceOf(id)?.updated_at).not.toBe(before?.updated_at)
  expect(sourceOf(id)?.title).toBe(before?.title)
})

test('without a model, a person can add the whole text of a page to a note, but not parts of it', async () => {
  const id = await save(`${site.origin}/bread`)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  const { offer } = await askFor(id, 'The whole page')
  const kept = anna.rows.find(keep_offers, offer?.id ?? '')
  expect(kept).toMatchObject({ item_id: id, status: 'ready', from: 'page' })
  const texts = JSON.parse(kept?.blocks ?? '').map(({ text }: { text: string }) => text)
  expect(texts).toEqual(PARAGRAPHS)
  expect((await askFor(id, 'whole page')).offer).toEqual(offer)
  expect(await askFor(id, 'just the speakers')).toEqual({
    offer: null,
    message: expect.stringContaining('“The whole page”'),
  })
})

test('deletes a page’s text when the link changes', async () => {
  const id = await save(`${site.origin}/bread`)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  const contentBase = anna.rows.find(notes, id)?.content
  await anna.push(noteOp(id, { content: `${site.origin}/missing`, contentBase }))
  await expect.poll(() => sourceOf(id)?.read_status).toBe('failed')
  expect(await askFor(id, 'The whole page')).toMatchObject({ offer: null })
})

test('removes the source of a note when its link is removed', async () => {
  const id = await save(`Read ${site.origin}/bread`)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  await anna.push(noteOp(id, { content: 'Read', contentBase: `Read ${site.origin}/bread` }))
  await expect.poll(() => sourceOf(id)?.deleted_at).toBeTruthy()
  expect(anna.rows.find(notes, id)).toMatchObject({ source_url: null, enrichment: null })
  await anna.push(noteOp(id, { content: `Read ${site.origin}/bread`, contentBase: 'Read' }))
  await expect.poll(() => sourceOf(id)).toMatchObject({ read_status: 'read', deleted_at: null })
})

test('summarizes pages with a model and finds what people ask for', async () => {
  const provider: TestProvider = await startTestProvider()
  const withModel = await startTestServer({ ownSites: [site.origin], ai: provider.settings })
  provider.answer = (material, question) => {
    if (material.startsWith('They ask for: the speakers')) {
      const texts = ['patience', 'Ida Holm', 'Rest the dough.']
      return { blocks: texts.map((text) => ({ type: 'list_item', text })) }
    }
    if (material.startsWith('They ask for: the address')) {
      return { blocks: [{ type: 'paragraph', text: 'Mill Lane 4' }] }
    }
    if (question === 'kept_words' && material.startsWith('The whole page')) {
      return { blocks: [{ type: 'quote', text: 'Warm dough hurries' }] }
    }
    const key_points = ['Rest the dough.', 'Bake it for 40 minutes.']
    return { gist: 'Patience pays.', key_points, blocks: [] }
  }
  anna = await openTestAccount(withModel)
  await anna.allowAi()
  const id = await save(`Read ${site.origin}/bread`)
  await expect.poll(() => sourceOf(id)?.read_status).toBe('read')
  expect(asRead(id)?.summary).toMatchObject({
    gist: 'Patience pays.',
    keyPoints: [{ text: 'Rest the dough.' }],
  })
  const offered = () =>
    anna.rows
      .where(keep_offers, Sql`"item_id" = ?`, id)
      .map(({ blocks }) => JSON.parse(blocks ?? ''))
  await expect.poll(offered).toEqual([[{ type: 'quote', text: 'Warm dough hurries' }]])
  await anna.push(
    noteOp(id, {
      content: `Read ${site.origin}/bread soon`,
      contentBase: `Read ${site.origin}/bread`,
    }),
  )

  // Ida Holm isn't mentioned on the page, and only the model's key points say to rest the dough.
  const { offer } = await askFor(id, 'the speakers')
  const kept = anna.rows.find(keep_offers, offer?.id ?? '')
  expect(JSON.parse(kept?.blocks ?? '')).toEqual([{ type: 'list_item', text: 'patience' }])
  expect(await askFor(id, 'the weather')).toEqual({ offer: null, message: null })

  const image_text = [{ mediaIndex: 0, markdown: 'Visit us at Mill Lane 4' }]
  anna.rows.update(note_sources, id, { image_text })
  const { offer: inImage } = await askFor(id, 'the address')
  expect(anna.rows.find(keep_offers, inImage?.id ?? '')).toMatchObject({ from: 'image' })

  provider.answer = () => ({ gist: 'I’m sorry, but I can’t help with that.', key_points: [] })
  const refused = await save(`Bake ${site.origin}/bread`)
  await expect.poll(() => sourceOf(refused)?.read_status).toBe('read')
  const { gist, keyPoints = [] } = asRead(refused)?.summary ?? {}
  expect([gist, ...keyPoints.map(({ text }) => text)]).toEqual([null, ...FIRST_WORDS])
  await withModel.stop()
  provider.stop()
})

const sourceOf = (id: string) => anna.rows.find(note_sources, id)

/** The source as read by a device. */
function asRead(id: string) {
  const row = sourceOf(id)
  return row && noteSourceOf([{ ...row, savedUrl: null, page: null, savedAt: row.created_at }])
}

async function save(content: string, source = 'text'): Promise<NoteId> {
  const id = newId()
  await anna.push(noteOp(id, { content, source }))
  return id
}

async function opened(id: string): Promise<string> {
  const answer = await anna.ask(paths.note.opened(idFrom(id)), { method: 'POST' })
  return (await answer.json()).status
}

async function askFor(id: string, description: string) {
  const answer = await anna.ask(paths.note.askKeepOffer(idFrom(id)), {
    method: 'POST',
    body: { description },
  })
  return askKeepOfferResponseSchema.parse(await answer.json())
}

async function textAt(url: string): Promise<string> {
  return (await fetch(url)).text()
}
