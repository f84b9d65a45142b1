import { showMessage } from '@fendles/app/base/frame/appMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { addTestShares, fendle } from '@fendles/client/reads/sharing/testShares'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openCaptureDraft } from '../saving/captureDraft'
import { beginNote } from './beginNote'

vi.mock('@fendles/app/base/frame/appMessage')
vi.mock('@fendles/app/base/frame/navigation/openPage', () => ({ openPage: vi.fn() }))

let client: LibraryClient
beforeEach(async () => {
  client = await openTestClient()
  await addTestShares(client.db)
})
afterEach(() => client.close())

const draftNow = async () => (await openCaptureDraft(client)).draft
const on = (name: string) => ({ fendleId: fendle(name), thingId: null })

test('saves an unfinished note before starting one on another fendle, so that their texts don’t mix', async () => {
  const secret = await draftNow()
  secret.doc.getText('body').insert(0, 'Surprise party for Tom')
  await beginNote(client, { ...on('trips'), isOpenedHere: true })
  const onTrips = await draftNow()
  expect(textsOf(onTrips.doc).body).toBe('')
  expect(onTrips.getChoice().fendleIds).toEqual([fendle('trips')])
  const kept = await client.db.getAll(
    Sql`SELECT content, (SELECT count(*) FROM item_categories WHERE item_id = i.id) AS fendles
      FROM items i WHERE id = ?`,
    [secret.noteId],
  )
  expect(kept).toEqual([{ content: 'Surprise party for Tom', fendles: 0 }])

  onTrips.doc.getText('body').insert(0, 'Hut for two')
  await beginNote(client, { ...on('trips'), isOpenedHere: true })
  expect(textsOf((await draftNow()).doc).body).toBe('Hut for two')
})

test('saves an unfinished note only on its private fendles, until the person agrees', async () => {
  const draft = await draftNow()
  draft.doc.getText('body').insert(0, 'Surprise party for Tom')
  draft.choose({ fendleIds: [fendle('diary'), fendle('trips')] })
  await beginNote(client, { ...on('attic'), isOpenedHere: true })
  const fendlesNow = () =>
    client.db.getAll(
      Sql`SELECT category_id AS id FROM item_categories WHERE item_id = ? AND deleted_at IS NULL`,
      [draft.noteId],
    )
  expect(await fendlesNow()).toEqual([{ id: fendle('diary') }])
  const message = vi.mocked(showMessage).mock.lastCall?.[0]
  expect(message?.action?.label).toBe('Add to trips')
  await message?.action?.onPress()
  expect(await fendlesNow()).toHaveLength(2)
  const text = expect.stringMatching(/ will see this note /)
  expect(showMessage).toHaveBeenLastCalledWith(expect.objectContaining({ text }))
})

test.each([
  ['can choose a private fendle', 'diary', true],
  ['can’t choose a shared fendle', 'trips', false],
  ['can’t choose a fendle inside a shared one', 'alps', false],
  ['can’t choose somebody else’s fendle', 'garden', false],
  ['can’t choose a fendle that isn’t on this device', 'attic', false],
])('for a new note, a link from outside the app %s', async (_rule, name, isChosen) => {
  await beginNote(client, { ...on(name), isOpenedHere: false })
  expect((await draftNow()).getChoice().fendleIds).toEqual(isChosen ? [fendle(name)] : [])
})
