import { setTimeout as wait } from 'node:timers/promises'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_sources } from '@fendles/core/schema/noteTables'
import { longestWait } from '@fendles/core/values/testProcessorTime'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { noteOp, openTestAccount } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'
import { startTestSite, type TestSite } from './testSite'

const MIB = 1024 ** 2
const TITLE = '<title>Bread</title>'
const WORDS = `<p>${'All that one wants to know about bread. '.repeat(20)}</p>`

let server: TestServer
let site: TestSite

beforeAll(async () => {
  site = await startTestSite()
  server = await startTestServer({ ownSites: [site.origin] })
})
afterAll(async () => {
  await server.stop()
  await site.stop()
})

test.each([
  // Parsing this page would take 50 seconds and 3.5 GB.
  ['only brackets', '<'.repeat(5 * MIB), 'failed'],
  ['a long title', `<title>${'x'.repeat(3.4 * MIB)}</title>${WORDS}`, 'read'],
  ['long metadata', `${TITLE}${metas('x'.repeat(0.5 * MIB))}${WORDS}`, 'read'],
  ['long structured data', `${TITLE}${data('x'.repeat(MIB))}${WORDS}`, 'read'],
  [
    'thousands of schema.org objects',
    `${TITLE}${things('{"@type": "Product", "name": "a"}')}${WORDS}`,
    'read',
  ],
  ['one endless sentence', `${TITLE}<p>${'a bc '.repeat(MIB - 1000)}</p>${WORDS}`, 'partial'],
  ['thousands of short lines', `${TITLE}${'<p>a</p>'.repeat(20_000)}`, 'partial'],
])(
  'handles a page with %s without blocking the server or sending much to devices',
  async (_of, page, status) => {
    const person = await openTestAccount(server)
    await person.allowAi()
    site.pages.set('/heavy', page)
    const id = newId()
    const longest = await longestWait(async () => {
      await person.push(noteOp(id, { content: `${site.origin}/heavy`, source: 'text' }))
      // The timeout is long because the process that reads pages has a low priority, so it is slow on a busy machine.
      const state = () => person.rows.find(note_sources, id)?.read_status
      await expect.poll(state, { timeout: 200_000 }).toBe(status)
      // Then the server looks for things and recipes in the note, which mustn't block it either.
      await wait(1500)
    })
    expect(longest).toBeLessThan(100)
    const rows = [person.rows.find(note_sources, id), person.rows.find(notes, id)]
    expect(JSON.stringify(rows).length).toBeLessThan(50_000)
  },
)

function metas(text: string): string {
  const names = ['og:site_name', 'og:description', 'author', 'twitter:creator', 'og:image']
  return names.map((name) => `<meta property="${name}" content="${text}">`).join('')
}

function data(text: string): string {
  const article = { '@type': 'Article', headline: text, author: text, image: text }
  return `<script type="application/ld+json">${JSON.stringify(article)}</script>`
}

function things(thing: string): string {
  const all = Array.from({ length: 50_000 }, () => thing)
  return `<script type="application/ld+json">[${all}]</script>`
}
