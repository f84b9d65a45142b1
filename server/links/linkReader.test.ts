import { Resolver } from 'node:dns/promises'
import type { ServerResponse } from 'node:http'
import { gzipSync } from 'node:zlib'
import { idFrom } from '@fendles/core/ids/recordId'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { paperPdf, pdfOf } from '../files/reading/testFiles'
import { createLinkReader } from './linkReader'
import { startTestSite, type TestSite } from './testSite'

const NEVER = new AbortController().signal
const ARTICLE = `<!doctype html>
<html lang="en"><head>
  <title>Why boards rise | The Bread Letter</title>
  <meta property="og:title" content="Why dough rises over&shy;night">
  <meta property="og:site_name" content="The Bread Letter">
  <meta property="og:type" content="article">
  <meta property="og:image" content="/loaf.jpg">
  <meta property="og:image:width" content="1200">
  <meta property="article:published_time" content="2026-03-01T08:00:00+01:00">
  <script type="application/ld+json">{"@graph": [
    {"@type": "NewsArticle", "author": [{"@type": "Person", "name": "Ida Holm"}]},
    {"@type": "Recipe", "name": "Overnight loaf"}
  ]}</script>
</head><body>
  <nav><a href="/">Home</a> <a href="/shop">Shop</a></nav>
  <article>
    <h2>Slow is better</h2>
    ${paragraph('Cold dough fer\u00adments slowly, which gives the yeast time.')}
    ${paragraph('A long rest also <b>relaxes</b> the gluten.<br>Then it stretches.')}
    <ul><li>Eight hours in the fridge</li><li>Two on the table</li></ul>
    <script>track()</script>
  </article>
  <footer>Subscribe to our letter</footer>
</body></html>`

let site: TestSite
let readLink: (address: string) => ReturnType<ReturnType<typeof createLinkReader>['readLink']>

beforeAll(async () => {
  site = await startTestSite()
  const links = createLinkReader([site.origin])
  readLink = (address) =>
    links.readLink({ account: idFrom('anna'), address: new URL(address, site.origin).href }, NEVER)
})
afterAll(() => site.stop())
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('reads a page’s metadata, and its article without menus', async () => {
  site.pages.set('/bread', ARTICLE)
  const reading = await readLink('/bread')
  expect(reading).toMatchObject({
    ok: true,
    page: {
      url: `${site.origin}/bread`,
      kind: 'article',
      title: 'Why dough rises overnight',
      siteName: 'The Bread Letter',
      author: { name: 'Ida Holm', handle: null },
      publishedAt: '2026-03-01T07:00:00.000Z',
      language: 'en',
      picture: { url: `${site.origin}/loaf.jpg`, width: 1200, height: null },
      data: [{ '@type': 'NewsArticle' }, { '@type': 'Recipe', name: 'Overnight loaf' }],
    },
  })
  if (!reading.ok) return
  const { blocks, text } = reading.page
  expect(blocks.map(({ type }) => type)).toEqual([
    'heading',
    'paragraph',
    'paragraph',
    'paragraph',
    'list_item',
    'list_item',
  ])
  expect(text).toContain('A long rest also relaxes the gluten.\n\nThen it stretches.')
  expect(text).not.toMatch(/Subscribe|Shop|track/)
})

test('writes the formulas of an article as text', async () => {
  const hidden = (mathml: string) =>
    `<span style="display: none"><math><semantics>${mathml}<annotation>x</annotation></semantics></math></span>`
  const power = '<msup>\n<mi>c</mi>\n<mn>\n2\n</mn></msup>'
  const others = {
    'x\u0304': '<mover accent="true"><mi>x</mi><mo>ˉ</mo></mover>',
    '(a/2)b−a/2': `<mrow><mfrac><mi>a</mi><mn>2</mn></mfrac></mrow><mi>b</mi>
      <mo>−</mo><mfrac><mi>a</mi><mn>2</mn></mfrac>`,
    '(n; k)': `<mo>(</mo><mfrac linethickness="0px"><mi>n</mi><mi>k</mi></mfrac><mo>)</mo>`,
    '∫_0^∞t': '<msubsup><mo>∫</mo><mn>0</mn><mi>∞</mi></msubsup><mi>t</mi>',
    'K₀10ᵇ at 45°': `<msub><mi>K</mi><mn>0</mn></msub><msup><mn>10</mn><mi>b</mi></msup>
      <mtext>&nbsp;at&nbsp;</mtext><msup><mn>45</mn><mo>∘</mo></msup>`,
    'log_10 x':
      '<msub><mrow><mi>log</mi><mo>&ApplyFunction;</mo></mrow><mn>10</mn></msub><mi>x</mi>',
  }
  site.pages.set(
    '/pythagoras',
    `<title>Pythagoras</title><article>${paragraph(`The square
      <span class="mwe-math-element">${hidden(power)}<img alt="{c^2}"></span> is the largest.`)}
      ${paragraph(`Drawn: <span class="katex">${hidden(power)}<span aria-hidden="true">c2</span></span>.`)}
      ${Object.values(others)
        .map((mathml) =>
          paragraph(`<span class="katex">${hidden(`<mrow>${mathml}</mrow>`)}</span>.`),
        )
        .join('')}
      ${paragraph('As LaTeX: <script type="math/tex">a+b</script>.')}
      ${paragraph('In a blog: <img class="latex" alt="a-b">.')}</article>`,
  )
  const reading = await readLink('/pythagoras')
  const sentences = reading.ok && reading.page.blocks.map(({ text }) => text.split('.', 1)[0])
  expect(sentences).toEqual([
    'The square c² is the largest',
    'Drawn: c²',
    ...Object.keys(others),
    'As LaTeX: a+b',
    'In a blog: a-b',
  ])
})

test('finds the name and author of a page that doesn’t state them clearly', async () => {
  const data = { '@type': 'Article', headline: 'country in Oceania', name: 'New Zealand' }
  site.pages.set(
    '/zealand',
    `<html><head><title>new Zealand - Atlas</title>
      <meta name="description" content="That&amp;#039;s far away">
      <script type="application/ld+json">${JSON.stringify(data)}</script></head>
      <body><article><p class="byline">By Ida Holm\nMarch 1</p>${paragraph('Two islands.')}</article></body></html>`,
  )
  expect(await readLink('/zealand')).toMatchObject({
    page: { title: 'New Zealand', author: { name: 'Ida Holm' }, description: "That's far away" },
  })
})

test.each([
  ['an error message', `<br><b>Warning</b>: no database<br>${ARTICLE}`, 'en'],
  ['a broken document type', '<!DOCTYPE <html><body><p>Then it stretches.</p></body></html>', null],
])('reads the text of a page that begins with %s', async (_what, html, language) => {
  site.pages.set('/broken', html)
  expect(await readLink('/broken')).toMatchObject({
    page: { language, text: expect.stringContaining('Then it stretches.') },
  })
})

test('names the first author of a paper, not those of the papers that it cites', async () => {
  site.pages.set(
    '/paper',
    `<html><head><title>Tides</title>
      <meta name="dc.creator" content="Ida Holm"><meta name="dc.creator" content="Leo Berg"></head>
      <body><p itemprop="citation" itemscope><meta itemprop="author" content="Ana Ruiz"></p></body></html>`,
  )
  expect(await readLink('/paper')).toMatchObject({ page: { author: { name: 'Ida Holm' } } })
})

test('recognizes a page with a video, and reads the video’s length', async () => {
  const film = { '@type': 'VideoObject', name: 'Folding a crane', duration: 'PT1H2M5S' }
  site.pages.set('/film', `<script type="application/ld+json">${JSON.stringify(film)}</script>`)
  expect(await readLink('/film')).toMatchObject({
    page: { kind: 'video', title: 'Folding a crane', video: { url: null, durationSec: 3725 } },
  })
})

test('finds the author of a video in the page’s markup', async () => {
  site.pages.set(
    '/crane',
    `<meta property="og:type" content="video.other"><title>Folding a crane</title>
      <div itemscope itemtype="https://schema.org/VideoObject">
      <span itemprop="author" itemscope><link itemprop="name" content="Ida Holm"></span></div>`,
  )
  expect(await readLink('/crane')).toMatchObject({ page: { author: { name: 'Ida Holm' } } })
})

test.each([
  ['a video on the page', ['VideoObject']],
  ['the first post of a blog', ['BlogPosting', 'BlogPosting']],
])('doesn’t name a page after %s', async (_what, types) => {
  const parts = types.map(
    (type) =>
      `<div itemscope itemtype="https://schema.org/${type}"><b itemprop="name">Pool</b></div>`,
  )
  site.pages.set('/hotel', `<title>Hotel Sea</title>${parts.join('')}`)
  expect(await readLink('/hotel')).toMatchObject({ page: { kind: 'website', title: 'Hotel Sea' } })
})

test('doesn’t mistake an article that contains a video for a video', async () => {
  const data = { '@type': 'VideoObject', name: 'Kneading' }
  const script = `<script type="application/ld+json">${JSON.stringify(data)}</script>`
  site.pages.set('/kneading', ARTICLE.replace(/<script type[\s\S]*?<\/script>/, script))
  expect(await readLink('/kneading')).toMatchObject({ page: { kind: 'article' } })
})

const SPACES = Buffer.alloc(50 * 1024 * 1024, ' ')

// "Хлеб" is Russian for bread.
const CYRILLIC = Buffer.from([0xd5, 0xeb, 0xe5, 0xe1])

test.each([
  ['a character set named by the server', 'text/html; charset=windows-1251', '', CYRILLIC],
  ['a character set named by the page', 'text/html', '<meta charset="windows-1251">', CYRILLIC],
  [
    'UTF-8 text that claims to be UTF-16',
    'text/html',
    '<meta charset="utf-16">',
    Buffer.from('Хлеб'),
  ],
])('reads a page with %s', async (_by, type, meta, word) => {
  answer('/cyrillic', { 'content-type': type }, [
    Buffer.from(`${meta}<title>`),
    word,
    Buffer.from('</title>'),
  ])
  expect(await readLink('/cyrillic')).toMatchObject({ page: { title: 'Хлеб' } })
})

test('reads a page in Western European letters that names no character set', async () => {
  answer('/old', { 'content-type': 'text/html' }, [
    Buffer.from('<title>Käsespätzle</title>', 'latin1'),
  ])
  expect(await readLink('/old')).toMatchObject({ page: { title: 'Käsespätzle' } })
})

test('ends a page that is too long after a whole sentence, and says so', async () => {
  site.pages.set('/book', `<article>${paragraph('All about bread.').repeat(1000)}</article>`)
  expect(await readLink('/book')).toMatchObject({
    page: { isCut: true, text: expect.stringMatching(/about bread\.$/) },
  })
})

test('doesn’t mistake a “<” in plain text for a tag', async () => {
  answer('/notes.txt', { 'content-type': 'text/plain' }, [Buffer.from('if a <b\nthen c\n\nelse d')])
  expect(await readLink('/notes.txt')).toMatchObject({
    page: { title: 'notes.txt', blocks: [{ text: 'if a <b then c' }, { text: 'else d' }] },
  })
})

test('reads the text of a PDF, but not its scanned pages', async () => {
  const pdf = pdfOf({ text: 'Aquaporins let water through', scan: 'Membrane' })
  answer('/handout.pdf', { 'content-type': 'application/pdf' }, [pdf])
  expect(await readLink('/handout.pdf')).toMatchObject({
    page: { title: 'handout.pdf', text: 'Aquaporins let water through' },
  })
})

test('names a paper after its title', async () => {
  const pdf = paperPdf({ title: ['How water', 'enters cells'], stamp: 'Preprint 2101.01234' })
  answer('/2101.01234v2.pdf', { 'content-type': 'application/pdf' }, [pdf])
  expect(await readLink('/2101.01234v2.pdf')).toMatchObject({
    page: { title: 'How water enters cells' },
  })
})

test.each([
  [
    'a moved page',
    '<title>Redirecting…</title><meta http-equiv="refresh" content="0; url=guide?a&amp;b">',
  ],
  ['a short link', `<noscript><META content="0;URL='/guide?a&b'" http-equiv=refresh></noscript>`],
])('follows %s that redirects with a tag', async (_what, html) => {
  site.pages.set('/moved', html)
  site.pages.set('/guide?a&b', ARTICLE)
  expect(await readLink('/moved')).toMatchObject({
    page: { url: `${site.origin}/guide?a&b`, title: 'Why dough rises overnight' },
  })
})

test.each([
  ['only old browsers', `<meta http-equiv="refresh" content="0; url=/old">${ARTICLE.repeat(5)}`],
  [
    'only old browsers, in a comment',
    `<!--[if lt IE 9]><meta http-equiv="refresh" content="0; url=/old"><![endif]-->${ARTICLE}`,
  ],
  ['people to an app', `<meta http-equiv="refresh" content="0; url=intent://old">${ARTICLE}`],
])('reads a page that redirects %s', async (_whom, html) => {
  site.pages.set('/modern', html)
  expect(await readLink('/modern')).toMatchObject({ page: { url: `${site.origin}/modern` } })
})

test('follows redirects and unpacks a compressed page', async () => {
  answer('/short', { location: '/long' }, [], 302)
  const headers = { 'content-type': 'text/html', 'content-encoding': 'gzip' }
  answer('/long', headers, [gzipSync(ARTICLE)])
  expect(await readLink('/short')).toMatchObject({
    page: { url: `${site.origin}/long`, title: 'Why dough rises overnight' },
  })
})

test.each([
  ['gone', 410, {}, 'not_found', 'http_410'],
  ['missing', 404, {}, 'not_found', 'http_404'],
  ['only readable after signing in', 401, {}, 'login_required', 'http_401'],
  ['closed to bots', 403, {}, 'blocked', 'http_403'],
  ['broken', 500, {}, 'unreadable', 'http_500'],
  ['not text', 200, { 'content-type': 'application/zip' }, 'unsupported', 'no_signal'],
  ['redirecting in a circle', 302, { location: '/there' }, 'unreadable', 'no_signal'],
  [
    'only for WebSockets',
    101,
    { connection: 'upgrade', upgrade: 'websocket' },
    'unreadable',
    'no_signal',
  ],
  [
    'redirecting to a local file',
    301,
    { location: 'file:///etc/passwd' },
    'unsupported',
    'no_signal',
  ],
])('reports a page that is %s', async (_what, status, headers, failure, reason) => {
  answer('/there', headers, [], status)
  expect(await readLink('/there')).toMatchObject({ ok: false, failure, reason })
})

test.each([
  ['a login form', '/welcome', '<h1>Welcome back!</h1><form><input type="password"></form>'],
  ['a login form drawn by a script', '/accounts/login/', '<title>Photos</title>'],
])('reports that a page requires signing in if it redirects to %s', async (_what, login, html) => {
  answer('/private', { location: login }, [], 302)
  site.pages.set(login, html)
  expect(await readLink('/private')).toMatchObject({ failure: 'login_required' })
})

const LOGIN_FORM = '<form hidden><input type="password"></form>'

test.each([
  [
    'its data',
    '<script type="application/ld+json">{"@type": "Product", "name": "Kettle"}</script>',
  ],
  [
    'its metadata',
    '<meta property="og:title" content="Kettle"><meta name="description" content="Boils water.">',
  ],
])('reads a short page with a login form if %s says what it is about', async (_where, head) => {
  site.pages.set('/kettle', `<title>Kettle</title>${head}${LOGIN_FORM}`)
  expect(await readLink('/kettle')).toMatchObject({ ok: true, page: { title: 'Kettle' } })
})

test('reads a page that first sets a cookie and redirects to itself', async () => {
  site.pages.set('/cookie', (response, { headers }) => {
    if (headers.cookie === 'seen=1; lang=en') response.end('<title>Kettle</title>')
    else {
      response.setHeader('set-cookie', ['seen=1; Path=/; HttpOnly', 'lang=en'])
      response.writeHead(302, { location: '/cookie' }).end()
    }
  })
  expect(await readLink('/cookie')).toMatchObject({ page: { title: 'Kettle' } })
})

test('reads only the beginning of a huge page, even if it arrives as a small file', async () => {
  const huge = (type: string) => ({ 'content-type': type, 'content-encoding': 'gzip' })
  const body = [gzipSync(Buffer.concat([Buffer.from('<title>Kettle</title>'), SPACES]))]
  answer('/huge', huge('text/html'), body)
  answer('/huge.pdf', huge('application/pdf'), body)
  expect(await readLink('/huge')).toMatchObject({ page: { title: 'Kettle' } })
  expect(await readLink('/huge.pdf')).toMatchObject({ failure: 'too_large' })
})

test('doesn’t read a page that arrives in single bytes', async () => {
  site.pages.set('/drip', (response) => {
    response.setHeader('content-type', 'text/html')
    for (let count = 0; count < 20_000; count++) response.write('x')
    response.end()
  })
  expect(await readLink('/drip')).toMatchObject({ failure: 'too_large' })
})

test('gives up on a page that never answers', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const requested = site.silence('/slow')
  const reading = readLink('/slow')
  await requested
  vi.advanceTimersByTime(60_000)
  expect(await reading).toMatchObject({ failure: 'timeout', reason: 'timeout' })
})

test('never connects to a machine in our own network', async () => {
  vi.spyOn(Resolver.prototype, 'resolve4').mockResolvedValue(['127.0.0.1'])
  vi.spyOn(Resolver.prototype, 'resolve6').mockResolvedValue(['::1'])
  const other = await startTestSite()
  const visits = vi.fn()
  other.pages.set('/secret', (response) => {
    visits()
    response.end('secret')
  })
  const port = new URL(other.origin).port
  const hosts = [
    '127.0.0.1',
    'localhost',
    '[::1]',
    '2130706433',
    '0',
    '[::ffff:127.0.0.1]',
    'inside.example',
  ]
  for (const host of hosts) {
    const location = `http://${host}:${port}/secret`
    answer('/turn', { location }, [], 307)
    const refused = [host, { ok: false, failure: 'unsupported' }]
    expect([host, await readLink('/turn')]).toMatchObject(refused)
    expect([host, await readLink(location)]).toMatchObject(refused)
  }
  expect(visits).not.toHaveBeenCalled()
  await other.stop()
})

test('accepts only pictures that can’t contain scripts', async () => {
  const links = createLinkReader([site.origin])
  answer('/loaf.jpg', { 'content-type': 'image/jpeg' }, [Buffer.from('bytes')])
  answer('/drawing.svg', { 'content-type': 'image/svg+xml' }, [Buffer.from('<svg/>')])
  const get = (path: string) => links.fetchPicture(site.origin + path, NEVER)
  expect(await get('/loaf.jpg')).toEqual({ type: 'image/jpeg', bytes: Buffer.from('bytes') })
  expect([await get('/drawing.svg'), await get('/missing.png')]).toEqual([null, null])
})

function answer(
  path: string,
  headers: Record<string, string>,
  body: Uint8Array[],
  status = 200,
): void {
  site.pages.set(path, (response: ServerResponse) => {
    response.writeHead(status, headers).end(Buffer.concat(body))
  })
}

function paragraph(text: string): string {
  return `<p>${text} ${'And so on, with all that one wants to know about bread. '.repeat(6)}</p>`
}
