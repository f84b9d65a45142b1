import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { readFact } from '@fendles/app/base/library/libraryFacts'
import { openTestClient } from '@fendles/client/library/testClient'
import { newId } from '@fendles/core/ids/recordId'
import { expect, onTestFinished, test } from 'vitest'
import { draftAfter, EMPTY_DRAFT, fieldDraftOf, moveDraft } from './fieldDrafts'

const hose = { id: newId(), title: 'Hose' }
const soup = { id: newId(), title: 'Soup' }
const sent = { ...EMPTY_DRAFT, text: 'How much?', references: [hose] }

test.each([
  ['nothing', sent, EMPTY_DRAFT],
  [
    'the next question',
    { ...sent, text: 'How much? And when?', references: [hose, soup] },
    { ...EMPTY_DRAFT, text: 'And when?', references: [soup] },
  ],
  ['a different text', { ...sent, text: 'When?' }, { ...EMPTY_DRAFT, text: 'When?' }],
])('after sending a question, the field keeps %s', (_what, typed, left) => {
  expect(draftAfter(sent, typed)).toEqual(left)
})

test('keeps what is typed while a conversation is being created', async () => {
  const client = await openTestClient()
  onTestFinished(() => client.close())
  const field = fieldDraftOf(client, 'new:')
  field.change({ ...sent, text: 'How much? And when?' })
  moveDraft(client, { from: 'new:', to: 'begun', sent })
  expect(fieldDraftOf(client, 'begun').get()).toEqual({ ...EMPTY_DRAFT, text: 'And when?' })
  expect(field.get()).toEqual(EMPTY_DRAFT)
})

test('restores a draft after a restart, and adds what was typed while the draft was loading', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-drafts-'))
  onTestFinished(() => rm(folder, { recursive: true, force: true }))
  const first = await openTestClient({ folder })
  const attachment = { kind: 'text', name: 'List', text: 'Nails' } as const
  fieldDraftOf(first, 'a').change({ text: 'When does ', references: [hose], attachment })
  const storedDraft = () => readFact('chat-draft:a', first)
  await expect.poll(storedDraft).toContain('When does ')
  await first.close()

  const next = await openTestClient({ folder })
  onTestFinished(() => next.close())
  const field = fieldDraftOf(next, 'a')
  field.change({ ...EMPTY_DRAFT, text: 'it leak?', references: [soup] })
  // Attached files aren't stored.
  const all = { ...EMPTY_DRAFT, text: 'When does it leak?', references: [hose, soup] }
  await expect.poll(field.get).toEqual(all)
  await expect.poll(() => readFact('chat-draft:a', next)).toContain('When does it leak?')
  field.change({ ...EMPTY_DRAFT, references: [soup] })
  await expect.poll(() => readFact('chat-draft:a', next)).toContain('"text":""')
  field.change(EMPTY_DRAFT)
  await expect.poll(() => readFact('chat-draft:a', next)).toBeNull()
})
