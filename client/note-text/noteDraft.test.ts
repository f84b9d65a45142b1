import { newId } from '@fendles/core/ids/recordId'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { LibraryClient } from '../library/libraryClient'
import { openTestClient } from '../library/testClient'
import { makeNote } from '../writes/notes/makeNote'
import type { WriteContext } from '../writes/runWrite'
import { endNoteDraft, openNoteDraft, readDraftWords } from './noteDraft'

let client: LibraryClient
let id: string

beforeEach(async () => {
  client = await openTestClient()
  id = newId()
})
afterEach(() => client.close())

const start = { title: '', body: 'Shared link' }

test('the words of an unfinished note are there again, and signing out asks about them', async () => {
  const draft = await openNoteDraft(client, id, start)
  expect(draft).toMatchObject({ noteId: id, hasResumedWords: false })
  expect(await readDraftWords(client.db, id)).toBeNull()
  draft.doc.getText('body').insert(0, 'My ')
  await draft.close()

  const again = await openNoteDraft(client, id, start)
  expect(again.hasResumedWords).toBe(true)
  expect(again.doc.getText('body').toString()).toBe('My Shared link')
  expect(await client.signOut()).toMatchObject({ unsent: { unfinishedNotes: 1 } })
})

test('a draft ends with the write that saves its note, whatever is typed then', async () => {
  const draft = await openNoteDraft(client, id)
  draft.doc.getText('body').insert(0, 'Soup')
  await draft.flushLocal()
  await client.write(async (ctx: WriteContext) => {
    await makeNote(ctx, { id, content: 'Soup' })
    await endNoteDraft(ctx, id)
  })
  draft.doc.getText('body').insert(0, 'Late ')
  await draft.close()
  expect(await readDraftWords(client.db, id)).toBeNull()
})

test('a draft that can’t be saved says so', async () => {
  const draft = await openNoteDraft(client, id)
  await client.signOut()
  draft.doc.getText('body').insert(0, 'Soup')
  await expect(draft.flushLocal()).rejects.toThrow('Sign in')
  await expect.poll(() => draft.getSnapshot().status.badge).toBe('cannot_save')
  await client.signIn()
  await draft.flushLocal()
  await expect.poll(() => draft.getSnapshot().status.badge).toBeNull()
})
