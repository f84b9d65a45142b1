/*
 * Follows the things that a server saves from linked web pages while the pages, the notes or the
 * devices change. Each test sets what the test site serves, saves a note with a link and checks
 * the account's rows on the server. Site and server are shared, so a path such as /page keeps its
 * content until a test replaces it. After a restart, anna.rows must be made again from the
 * server's new database before it is used.
 */
import { readdirSync } from 'node:fs'
import { editThing, renameThing } from '@fendles/client/writes/things/thingDetails'
import { recordBookProgress } from '@fendles/client/writes/things/thingState'
import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { accountFolder } from '../files/filePaths'
import { startTestSite, type TestSite } from '../links/testSite'
import { noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { openTestDevice } from '../testDevice'
import { startTestServer, type TestServer } from '../testServer'

/**
 * A signal that is never aborted, for calls that require one.
 */
const NEVER = new AbortController().signal
/**
 * The number of paragraphs matters: a later test compares it with the text kept for the page.
 */
const PARAGRAPHS = Array.from({ length: 12 }, (_, index) => `Paragraph ${index} of a long story.`)
const STORY = `<meta property="og:type" content="article"><title>A story</title>
  <article>${PARAGRAPHS.map((text) => `<p>${text.repeat(3)}</p>`).join('')}</article>`

let site: TestSite
let server: TestServer
let anna: TestAccount
let link: string

beforeAll(async () => {
  site = await startTestSite()
  server = await startTestServer({ ownSites: [site.origin] })
  link = `${site.origin}/page`
  site.pages.set('/cover.gif', (response) =>
    response.setHeader('content-type', 'image/gif').end('GIF89a\x03\0\x02\0'),
  )
})
afterAll(async () => {
  await server.stop()
  await site.stop()
})
// A new account for each test, so that allThings starts out empty although the server is shared.
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
})

/**
 * The extra fields come last and can replace the usual ones: { author: 'M. S.' } takes the place
 * of "Maj", while { publisher: 'Lantern' } is added.
 */
function bookPage(more: object = {}): string {
  const book = { '@type': 'Book', name: 'The Skerry', author: 'Maj', image: '/cover.gif', ...more }
  return `<script type="application/ld+json">${JSON.stringify(book)}</script><title>Book</title>`
}

/**
 * Returns once the note's page has been read, so callers can check its things without polling. The
 * page must be readable, or the poll runs out of time.
 */
async function save(content: string): Promise<NoteId> {
  const id = newId()
  await anna.push(noteOp(id, { content, source: 'text' }))
  await expect.poll(() => anna.rows.find(note_sources, id)?.read_status).toBe('read')
  return id
}

const allThings = () => anna.rows.where(things, Sql`"deleted_at" IS NULL`)
const thingNames = () => allThings().map(({ name }) => name)
const detailsOf = (id: string) => JSON.parse(anna.rows.find(things, id)?.attributes ?? '{}')

/**
 * Calls the server's code directly instead of waiting for a job, so the page has been dealt with
 * when the promise resolves.
 */
const lookAgain = (noteId: NoteId) =>
  server.context.sources.lookAgain({ account: anna.userId, subject: noteId }, NEVER)

test('reading a page again doesn’t undo renaming or deleting its thing, or unlinking it from the note', async () => {
  site.pages.set('/page', bookPage())
  const note = await save(link)
  const [book] = allThings()
  const id = book?.id ?? ''
  await anna.push({ entity: 'entity', entityId: id, payload: { name: 'My skerry' } })
  site.pages.set('/page', bookPage({ publisher: 'Lantern' }))
  await lookAgain(note)
  expect(thingNames()).toEqual(['My skerry'])
  // The page still fills in new details of a renamed thing; only the name stays as the person
  // wrote it.
  expect(detailsOf(id)).toMatchObject({ authors: ['Maj'], publisher: 'Lantern' })

  const unlink = { entity: 'item_entity', entityId: note, payload: { entityId: id } }
  // The link is marked as deleted, and reading the page again must not bring it back.
  await anna.push({ ...unlink, op: 'delete' })
  await lookAgain(note)
  expect(anna.rows.where(thingLinks, Sql`"deleted_at" IS NULL`)).toEqual([])
  await anna.push({ entity: 'entity', entityId: id, op: 'delete' })
  await lookAgain(note)
  expect(thingNames()).toEqual([])
  // Saving the page in another note creates the thing again.
  await save(link)
  expect(thingNames()).toEqual(['The Skerry'])
})

test('loses nothing when two devices change a book offline and its page is read again', async () => {
  site.pages.set('/page', bookPage())
  const note = await save(link)
  const id = idFrom(allThings()[0]?.id ?? '')
  const phone = await openTestDevice(server, anna, 'book-phone')
  const tablet = await openTestDevice(server, anna, 'book-tablet')
  const devices = [phone, tablet]
  // Reads the device's own database, so it shows what has reached that device, not what the server
  // holds.
  const detailsOn = async ({ db }: typeof phone) => {
    const [row] = await db.getAll<{ attributes: string }>(
      Sql`SELECT attributes FROM entities WHERE id = ?`,
      [id],
    )
    return JSON.parse(row?.attributes ?? '{}')
  }
  for (const device of devices) device.connect()
  // Both devices must have the book before they go offline, so that their changes start from the
  // same details.
  for (const device of devices) await expect.poll(() => detailsOn(device)).toHaveProperty('authors')
  for (const device of devices) await device.disconnect()

  await phone.write(editThing, { thingId: id, values: { authors: 'Maj Sundin' } })
  await tablet.write(editThing, { thingId: id, values: { pageCount: '212' } })
  await tablet.write(recordBookProgress, { thingId: id, page: 30 })
  // The page now disagrees with both edits, on author and page count, and also brings a publisher
  // that nobody entered.
  site.pages.set('/page', bookPage({ publisher: 'Lantern', author: 'M. S.', numberOfPages: 9 }))
  await lookAgain(note)
  for (const device of devices) device.connect()
  // Both devices must end up with the same details. The edits win over the page, "Maj Sundin" over
  // "M. S." and 212 over 9, and the publisher comes from the page.
  for (const device of devices) {
    await expect
      .poll(() => detailsOn(device))
      .toMatchObject({
        authors: ['Maj Sundin'],
        pageCount: 212,
        progress: { page: 30 },
        publisher: 'Lantern',
      })
  }
  await phone.write(renameThing, { thingId: id, name: 'Skerry' })
  await Promise.all(devices.map((device) => device.close()))
})

test('keeps a cover as long as the note or the book exists', async () => {
  site.pages.set('/page', bookPage())
  const note = await save(`From ${link}`)
  const [book] = allThings()
  const { coverUrl } = detailsOf(book?.id ?? '')
  const status = async () => (await fetch(coverUrl)).status
  expect(await status()).toBe(200)
  // Lies far enough back for the row to be removed for good after a restart, as the poll for the
  // note below expects.
  const longAgo = { deleted_at: '2020-01-01T00:00:00.000000Z' }
  anna.rows.update(things, book?.id ?? '', longAgo)
  // The book is deleted here but the note isn't. The next lines swap this round, to show that
  // either one is enough to keep the cover.
  expect(await status()).toBe(200)
  anna.rows.update(things, book?.id ?? '', { deleted_at: null })
  await anna.push({ entity: 'item', entityId: note, op: 'delete' })
  expect(await status()).toBe(200)
  // Counts the files on disk, because an address that no longer answers doesn't prove that its
  // file is gone.
  const pictures = () =>
    readdirSync(accountFolder(server.folder, anna.userId)).filter((name) => /^picture/.test(name))
  anna.rows.update(notes, note, longAgo)
  await server.restart()
  anna = { ...anna, rows: accountRows(server.context.db, anna.userId) }
  await expect.poll(() => anna.rows.find(notes, note)).toBe(undefined)
  expect([await status(), pictures().length]).toEqual([200, 1])
  // Now neither the note nor the book is left. The address must stop answering at once, while the
  // file need only be gone after the next restart.
  anna.rows.update(things, book?.id ?? '', longAgo)
  expect(await status()).toBe(404)
  await server.restart()
  await expect.poll(pictures).toEqual([])
})

test('saves an article only if the note is little more than its link, but a book from any note', async () => {
  // These 305 characters make the link a small part of the note.
  const text = 'A long day with many words, and none of them about the page. '.repeat(5)
  site.pages.set('/page', STORY)
  await save(`${text} ${link}`)
  expect(thingNames()).toEqual([])
  const note = await save(`Read this: ${link}`)
  expect(thingNames()).toEqual(['A story'])
  site.pages.set('/other', bookPage())
  await save(`${text} ${site.origin}/other`)
  expect(thingNames()).toEqual(['A story', 'The Skerry'])

  // Changing the link in the note replaces the article with the book.
  const [content] = [anna.rows.find(notes, note)?.content]
  // contentBase is the content that this edit started from, so it is read from the row before the
  // push.
  await anna.push(noteOp(note, { content: `${site.origin}/other`, contentBase: content }))
  // Follows only the links that aren't deleted, since the question is what the note refers to, not
  // which things exist.
  const linked = () =>
    anna.rows
      .where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, note)
      .map(({ entity_id }) => anna.rows.find(things, entity_id)?.name)
  await expect.poll(linked).toEqual(['The Skerry'])
})

test('keeps the text of a page that can no longer be read, even while AI is off', async () => {
  site.pages.set('/page', STORY)
  const note = await save(link)
  // From here the page fails in three ways in turn: with an error, with a single paragraph under
  // another title, and with a redirect to the site's front page. None of them may replace the
  // saved story.
  site.pages.set('/page', (response) => response.writeHead(503).end())
  await lookAgain(note)
  site.pages.set('/page', `<title>Subscribe</title><article><p>${PARAGRAPHS[0]}</p></article>`)
  await lookAgain(note)
  // The front page is as long as the story but says "day" instead, so its title would differ from
  // the "A story" expected below.
  site.pages.set('/', STORY.replaceAll('story', 'day'))
  site.pages.set('/page', (response) => response.writeHead(302, { location: '/' }).end())
  await lookAgain(note)
  expect(anna.rows.find(notes, note)?.source_status).toBe('enriched')
  site.pages.delete('/page')
  const open = () => anna.ask(paths.note.opened(note), { method: 'POST' })
  await open()
  // Dates the last read back, so that opening the note again finds an old one.
  anna.rows.update(note_sources, note, { updated_at: '2026-01-01T00:00:00.000000Z' })
  await open()
  const status = () => anna.rows.find(notes, note)?.source_status
  await expect.poll(status).toBe('fetch_failed:http_404')
  // The failure appears only in the note's source_status. The source row stays "read" and keeps
  // its title, because the saved text is still usable.
  expect(anna.rows.find(note_sources, note)).toMatchObject({
    read_status: 'read',
    title: 'A story',
  })

  await anna.allowAi('declined')
  const { text } = await (await anna.ask(paths.note.sourceWords(note))).json()
  // All twelve paragraphs are still there, so the page with a single one didn't replace them.
  expect(text.split('\n\n')).toHaveLength(PARAGRAPHS.length)
  site.pages.set('/page', STORY)
  await anna.allowAi()
  await lookAgain(note)
  // One successful read clears the earlier failure.
  expect(status()).toBe('enriched')
})

test('marks a website as unavailable only until it is back', async () => {
  site.pages.set('/page', '<title>Tides</title>')
  const note = await save(link)
  const isGone = () => detailsOf(allThings()[0]?.id ?? '').unavailable
  site.pages.delete('/page')
  await lookAgain(note)
  expect(isGone()).toBe(true)
  site.pages.set('/page', '<title>Tides</title>')
  await lookAgain(note)
  // The mark is removed rather than set to false.
  expect(isGone()).toBe(undefined)
})

test('rereads pages from which an earlier version of the server saved no things', async () => {
  site.pages.set('/page', STORY)
  site.pages.set('/other', bookPage())
  const cafe = JSON.stringify({ '@type': 'CafeOrCoffeeShop', name: 'Café Lykta' })
  site.pages.set('/cafe', `<title>Lykta</title><script type="application/ld+json">${cafe}</script>`)
  // With this much text, the second note doesn't save the article itself. It is there for the book
  // and the café, which are linked further on in its text.
  const text = 'Words that are about something else altogether. '.repeat(6)
  await save(link)
  await save(`${link} ${text} [book](${site.origin}/other), ${site.origin}/cafe`)
  await expect.poll(() => thingNames().sort()).toEqual(['A story', 'Café Lykta', 'The Skerry'])
  // These changes must be made before the server starts, because it looks for the table only while
  // starting.
  await server.restart(() => {
    const db = openDatabase(server.folder)
    // The rows are removed outright, as if the things had never been saved. Rows marked as deleted
    // would keep them from coming back.
    for (const table of ['entities', 'item_entities']) {
      db.prepare(Sql`DELETE FROM ${quoteIdent(table)} WHERE account = ?`).run(anna.userId)
    }
    // Earlier versions treated pages about places as websites.
    db.exec(Sql`UPDATE named_things SET kind = 'website' WHERE kind = 'place'`)
    // If this table is missing, the server creates it with a new list of pages to reread.
    db.exec(Sql`DROP TABLE pages_before_recipes`)
    db.close()
  })
  anna = { ...anna, rows: accountRows(server.context.db, anna.userId) }
  await expect.poll(() => thingNames().sort()).toEqual(['A story', 'Café Lykta', 'The Skerry'])
  // A note leaves this table once it has been read again, except after a timeout or network error.
  // An empty result therefore means that every page was reached.
  const waiting = server.context.db.prepare(
    Sql`SELECT 1 FROM pages_before_recipes WHERE account = ?`,
  )
  await expect.poll(() => waiting.all(anna.userId)).toEqual([])
})
