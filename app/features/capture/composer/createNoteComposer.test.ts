import { showMessage } from '@fendles/app/base/frame/appMessage'
import { writeLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { addTestShares, fendle } from '@fendles/client/reads/sharing/testShares'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ComposerHost } from './composerHost'
import { createNoteComposer } from './createNoteComposer'

vi.mock('@fendles/app/base/frame/appMessage')
vi.mock('@fendles/app/base/frame/appLog')
vi.mock('@fendles/app/base/frame/navigation/openPage', () => ({ openPage: vi.fn() }))
vi.mock('@fendles/app/base/platform/network', () => ({ network: { isOnline: () => true } }))

let client: LibraryClient
let log: string[]
let typingFails: boolean
let onFinishTyping: () => void
let recordingEnds: Promise<void>

beforeEach(async () => {
  vi.mocked(showMessage).mockClear()
  client = await openTestClient()
  log = []
  typingFails = false
  onFinishTyping = () => {}
  recordingEnds = Promise.resolve()
})
afterEach(() => client.close())

async function compose(kind: ComposerHost['kind'], words: string) {
  const logs = (what: string) => () => void log.push(what)
  const editor = {
    blur: logs('blur'),
    focus: logs('focus'),
    async finishTyping() {
      if (typingFails) throw new Error('The editor is gone.')
      onFinishTyping()
    },
    recorder: {
      getSnapshot: () => null,
      subscribe: () => () => {},
      finish: () => recordingEnds,
      discard: () => recordingEnds,
    },
  }
  const composer = createNoteComposer(editor, {
    kind,
    gone: logs('gone'),
    leave: ({ size, saving }) => log.push(`leave ${size}${saving ? ' saving' : ''}`),
    handOver: logs('hand over'),
    reopen: logs('reopen'),
    saveLanded: logs('landed'),
    receiptAfterClose: logs('receipt'),
  })
  const remove = composer.open(client)
  await expect.poll(() => composer.getSnapshot().text).not.toBeNull()
  composer.getSnapshot().text?.doc?.getText('body').insert(0, words)
  return { ...composer, remove }
}

const savedWords = async () =>
  (await client.db.getAll<{ content: string }>(Sql`SELECT content FROM items`)).map(
    (row) => row.content,
  )

test('closes the sheet immediately, and reports when its note has been saved', async () => {
  const { dispatch, getSnapshot } = await compose('layer', 'Soup')
  dispatch({ type: 'send' })
  expect(log).toEqual(['blur', 'leave sheet saving'])
  await expect.poll(() => log.slice(2)).toEqual(['landed', 'receipt'])
  expect(await savedWords()).toEqual(['Soup'])
  expect(getSnapshot().state.phase).toBe('closed')
})

test('reopens the sheet if its note couldn’t be saved, so that it can be sent again', async () => {
  typingFails = true
  const { dispatch, getSnapshot } = await compose('layer', 'Soup')
  dispatch({ type: 'send' })
  await expect.poll(() => log.at(-1)).toBe('reopen')
  expect(getSnapshot().state.problem).toBe('Couldn’t save that note · kept as a draft')
  expect(showMessage).not.toHaveBeenCalled()
  typingFails = false
  dispatch({ type: 'send' })
  await expect.poll(savedWords).toEqual(['Soup'])
})

test('saves the note when its page is removed, or says that it couldn’t and keeps a draft', async () => {
  typingFails = true
  const failing = await compose('route', 'Soup')
  failing.remove()
  await expect.poll(() => vi.mocked(showMessage).mock.calls).toHaveLength(1)
  expect(await savedWords()).toEqual([])

  typingFails = false
  const next = await compose('route', 'Pea ')
  next.remove()
  await expect.poll(() => log).toEqual(['blur', 'blur', 'landed'])
  expect(await savedWords()).toEqual(['Pea Soup'])
})

test.each([
  ['saves a note if its text arrives after the page was closed', 'route', 'back', ['Soup']],
  ['keeps a draft if its text arrives after the sheet was closed', 'layer', 'androidBack', []],
] as const)('%s', async (_what, kind, type, saved) => {
  const { dispatch, getSnapshot } = await compose(kind, '')
  const draft = getSnapshot().text
  draft?.choose({ isTask: true })
  onFinishTyping = () => {
    onFinishTyping = () => {}
    draft?.doc.getText('body').insert(0, 'Soup')
  }
  dispatch({ type })
  const next = (await compose(kind, '')).getSnapshot().text
  expect(await savedWords()).toEqual(saved)
  expect(next?.doc.getText('body').toString()).toBe(kind === 'layer' ? 'Soup' : '')
  expect(next?.getChoice().isTask).toBe(kind === 'layer')
})

test('doesn’t say that a draft was kept if its only picture was removed from the text', async () => {
  const { dispatch, getSnapshot } = await compose('layer', '')
  const picture = { kind: 'image', mime: 'image/png', name: null, byteSize: 1 } as const
  const size = { width: 1, height: 1, durationSec: null }
  getSnapshot().text?.setFiles([{ id: newId(), inline: true, ...picture, ...size }])
  dispatch({ type: 'androidBack' })
  await compose('layer', '')
  expect(showMessage).not.toHaveBeenCalled()
})

test('doesn’t save a note in which only a checklist was started', async () => {
  const { dispatch } = await compose('route', '- [ ] ')
  dispatch({ type: 'back' })
  await compose('route', '')
  expect(await savedWords()).toEqual([])
  expect(showMessage).not.toHaveBeenCalled()
})

test('keeps the text as a draft when something else opens, and continues with that draft later', async () => {
  const { closeAndWait } = await compose('layer', 'Soup')
  await closeAndWait()
  expect(await savedWords()).toEqual([])
  const next = await compose('layer', 'Pea ')
  next.dispatch({ type: 'send' })
  await expect.poll(savedWords).toEqual(['Pea Soup'])
})

test.each([
  ['saved', 'back', ['Soup', 'Pea']],
  ['discarded', 'discard', ['Pea']],
] as const)('can start another note while one is still being %s', async (_what, type, saved) => {
  const first = await compose('route', 'Soup')
  const { promise, resolve } = Promise.withResolvers<void>()
  recordingEnds = promise
  first.dispatch({ type })
  setTimeout(resolve, 50)
  const next = await compose('route', 'Pea')
  next.dispatch({ type: 'back' })
  await expect.poll(savedWords).toEqual(saved)
})

test.each([
  ['has opened something else', 'layer', 'closeAndWait'],
  ['has gone back', 'route', 'remove'],
] as const)(
  'doesn’t open the saved note if the person %s during the save',
  async (_what, kind, leave) => {
    const composer = await compose(kind, 'Soup')
    composer.dispatch({ type: 'settled', size: 'page' })
    composer.dispatch({ type: 'checkmark' })
    void composer[leave]()
    await expect.poll(() => log).toEqual(['blur', 'gone'])
    expect(await savedWords()).toEqual(['Soup'])
  },
)

test('says that a draft can’t be read, and still accepts new text', async () => {
  await client.write(({ tx }: WriteContext) => writeLibraryFact(tx, 'phone-new-note:ordinary', '?'))
  const { dispatch } = await compose('layer', 'Soup')
  expect(vi.mocked(showMessage).mock.calls).toMatchObject([[{ kind: 'failure' }]])
  dispatch({ type: 'send' })
  await expect.poll(savedWords).toEqual(['Soup'])
})

test('stops accepting text when its library is closed', async () => {
  const { remove, getSnapshot } = await compose('layer', 'Soup')
  await client.close()
  remove()
  expect(getSnapshot()).toMatchObject({ text: null, isEmpty: true })
})

test('a page that a link replaces saves its note, but doesn’t show it to others', async () => {
  await addTestShares(client.db)
  const { remove, getSnapshot } = await compose('route', 'A surprise for Tom')
  getSnapshot().text?.choose({ fendleIds: [fendle('trips')] })
  remove()
  const saved = () => client.db.getAll(Sql`SELECT content FROM items WHERE content LIKE 'A surp%'`)
  await expect.poll(saved).toHaveLength(1)
  expect(
    await client.db.getAll(Sql`SELECT 1 FROM item_categories f JOIN items i ON i.id = item_id
    WHERE i.content LIKE 'A surp%' AND f.deleted_at IS NULL`),
  ).toEqual([])
  const action = expect.objectContaining({ label: 'Add to trips' })
  await expect
    .poll(() => vi.mocked(showMessage).mock.lastCall?.[0])
    .toEqual(expect.objectContaining({ action }))
})

test('says who will see a new note, and leaves it off fendles that accept no more notes from its writer', async () => {
  await addTestShares(client.db)
  await client.db.execute(Sql`DELETE FROM shared_fendle_access WHERE fendle_id = ?`, [
    fendle('roses'),
  ])
  await client.db.execute(Sql`UPDATE shared_fendle_access SET role = 'reader'`)
  for (const name of ['roses', 'garden', 'trips']) {
    const { dispatch, getSnapshot } = await compose('layer', name)
    getSnapshot().text?.choose({ fendleIds: [fendle(name)] })
    dispatch({ type: 'send' })
    await expect.poll(savedWords).toContain(name)
  }
  const messages = () => vi.mocked(showMessage).mock.calls.map(([message]) => message?.text)
  await expect.poll(messages).toEqual(['Tom will see this note when you’re back online.'])
  const filed = Sql`SELECT i.content FROM items i JOIN item_categories f ON f.item_id = i.id
    WHERE i.content IN ('roses', 'garden', 'trips')`
  expect(await client.db.getAll(filed)).toEqual([{ content: 'trips' }])
})
