import { mkdir, mkdtemp, rm, utimes, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { launchChromium } from '../../scripts/chromium'
import { openImporter } from '../../server/import/testImporter'
import { startTestServer, type TestServer } from '../../server/testServer'

const FILES = {
  'Bread.md': '# Bread\n\nRye',
  'Kitchen/Soups/Peas.txt': Buffer.from('\uFEFFGrün', 'utf16le'),
  'Kitchen/Soups/Борщ.txt': Buffer.from([0xd1, 0xe2, 0xb8, 0xea, 0xeb, 0xe0]),
  'Kitchen/Cake/Cake.md': Buffer.from('M\xb9ka', 'latin1'),
  'Kitchen/talk.wav': 'no text',
  'Kitchen/talk.wav.txt': 'what it says',
  '.settings/theme.md': 'no note',
  '.old/Fendles export/Notes/Bread.md':
    '---\ncreated: 2024-05-01T10:00:00.000Z\nchanged: 2024-05-01T10:00:00.000Z\n---\n\nRye',
  '.old/Fendles export/Notes/words.txt': 'no note',
  '.old/Fendles export/Notes/Food/Rye.md':
    '---\ncreated: 2024-05-01T10:00:00.000Z\nchanged: 2024-05-01T10:00:00.000Z\n---\n\nFlour',
  '.old/Fendles export/Notes/Food/photo.jpg': 'no text',
  '.old/Fendles export/Notes/Food/photo.jpg.txt': 'what it says',
  '.old/Fendles export/Tasks.md': 'no note',
  '.old/Another app/Notes/Bread.md': 'Rye',
  '.old/Another app/Tasks.md': 'Bake',
  '.old/Another app/Diary/Monday.md': 'Sun',
}

let server: TestServer
/** Programs can put several folders around an export. */
let unpacked: string
let folder: string

beforeAll(async () => {
  server = await startTestServer()
  unpacked = await mkdtemp(join(tmpdir(), 'fendles-send-'))
  folder = join(unpacked, 'Part 1', 'All notes')
  for (const [path, text] of Object.entries(FILES)) {
    const file = join(folder, path)
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, text)
    await utimes(file, new Date('2024-05-01T10:00:00Z'), new Date('2024-05-01T10:00:00Z'))
  }
})
afterAll(async () => {
  await server.stop()
  await rm(unpacked, { recursive: true })
})

test('a code is enough to send a folder of notes from any browser', async () => {
  const anna = await openImporter(server)
  const { code } = await anna.newCode()
  const browser = await launchChromium()
  // The page guesses the encoding of "Mąka" from the browser's language.
  const page = await browser.newPage({ locale: 'pl' })
  await page.goto(`${server.url}/send`)
  const send = () => page.getByRole('button', { name: 'Send' }).click()
  const waitForText = (text: string) => page.getByText(text).waitFor()

  await send()
  await waitForText('Type the code first.')
  await page.getByLabel('Code').fill('XXXX XXXX')
  await send()
  await waitForText('Choose some notes first.')
  const archive = { name: 'Notes.zip', mimeType: 'application/zip', buffer: Buffer.from('PK') }
  await page.getByLabel('Choose files').setInputFiles(archive)
  await waitForText('This contains no Markdown or text files.')
  const chooseFolder = (path: string) => page.getByLabel('Choose a folder').setInputFiles(path)
  await chooseFolder(join(folder, '.old/Fendles export'))
  await waitForText('2 notes chosen. 4 other files stay here.')
  await chooseFolder(join(folder, '.old/Fendles export/Notes/Food'))
  await waitForText('1 note chosen. 2 other files stay here.')
  await chooseFolder(join(folder, '.old/Another app'))
  await waitForText('3 notes chosen.')
  await chooseFolder(unpacked)
  await waitForText('5 notes chosen. 1 other file stays here.')
  await send()
  await waitForText('That code isn’t right')

  await page.getByLabel('Code').fill(code.toLowerCase())
  await page.context().setOffline(true)
  await send()
  await waitForText('Fendles can’t be reached.')
  await page.context().setOffline(false)
  const signInPage = { contentType: 'text/html', body: '<h1>Welcome to our hotel</h1>' }
  await page.route('**/v1/**', (route) => route.fulfill(signInPage), { times: 1 })
  await Promise.all([page.waitForResponse('**/v1/**'), send()])
  await waitForText('Fendles can’t be reached.')
  const proxyLimit = { status: 413, contentType: 'text/html', body: '<h1>Too large</h1>' }
  await page.route('**/v1/**', (route) => route.fulfill(proxyLimit), { times: 1 })
  await send()
  await waitForText('That’s too many notes at once.')
  await send()
  await waitForText('5 notes sent.')
  await browser.close()

  const id = (await anna.latest())?.id ?? ''
  const { folders, preview } = await anna.batch(id)
  expect(folders).toEqual([
    { name: '', count: 1 },
    { name: 'Kitchen', count: 2 },
    { name: 'Kitchen/Soups', count: 2 },
  ])
  expect(preview.map(({ title, excerpt }) => [title, excerpt]).sort()).toEqual([
    ['Bread', 'Rye'],
    ['Cake', 'Mąka'],
    ['Peas', 'Grün'],
    ['talk.wav', 'what it says'],
    ['Борщ', 'Свёкла'],
  ])
  await anna.commit(id)
  const days = (await anna.imported(id)).map(({ created_at }) => created_at)
  expect(new Set(days)).toEqual(new Set(['2024-05-01T10:00:00.000000Z']))
})
