import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { writeTexts } from '@fendles/core/note-document/writeTexts'
import { notes } from '@fendles/core/schema/notes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import { at } from '@fendles/core/values/at'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { openTestAccount } from '../operations/testAccount'
import { note_documents } from '../storage/serverTables'
import { startTestServer } from '../testServer'
import { writeNote } from './changeNoteText'
import { countPieces, MAX_PIECES } from './noteLength'
import { openDocument } from './openDocuments'

/** Raise this by hand for a longer run. */
const ROUNDS = 200

const text = fc
  .array(fc.constantFrom('a', 'b', ' ', '\n', 'word', '- [ ] ', '😀'), { maxLength: 30 })
  .map((parts) => parts.join(''))
const writing = fc.record({ clientId: fc.constantFrom(100, 2 ** 30, 2 ** 32, 2 ** 33 - 1), text })

test('the order in which the server applies its edits doesn’t affect where text typed offline ends up', () =>
  fc.assert(
    fc.property(
      text,
      fc.array(writing, { maxLength: 3 }),
      text,
      fc.array(writing, { minLength: 1, maxLength: 3 }),
      (first, earlier, merged, meanwhile) => {
        const stored = new Y.Doc()
        stored.getText('body').insert(0, first)
        for (const { clientId, text } of earlier) write(stored, clientId, text)
        const offline = meanwhile.map(({ clientId, text }, index) => {
          const device = copyOf(stored)
          write(device, clientId - 10 - index, text)
          return Y.encodeStateAsUpdate(device)
        })
        const results = [fromStart, fromEnd].map((writeEdits) => {
          const document = copyOf(stored)
          writeEdits(document, diffToEdits(`${document.getText('body')}`, merged))
          for (const update of offline) Y.applyUpdate(document, update)
          return `${document.getText('body')}`
        })
        expect(results[0]).toBe(results[1])
      },
    ),
    { seed: 1, numRuns: ROUNDS },
  ))

test('joins edits into one if the document already consists of too many pieces', async () => {
  const server = await startTestServer()
  const { note, rows } = await openTestAccount(server)
  const id = await note('a'.repeat(MAX_PIECES + 1))
  const document = new Y.Doc()
  const body = document.getText('body')
  document.transact(() => {
    for (let piece = 0; piece <= MAX_PIECES; piece++) body.insert(0, 'a')
  })
  rows.update(note_documents, id, { state: Y.encodeStateAsUpdate(document) })

  const now = new Date().toISOString()
  const edits = [1, 3, 5, 7].map((from) => ({ from, to: from + 1, insert: 'b' }))
  writeNote({ rows, now }, at(rows.findAll(notes, [id]), 0), { body: edits, row: {} })
  expect(rows.find(notes, id)?.content.slice(0, 10)).toBe('ababababaa')
  const after = openDocument(at(rows.findAll(note_documents, [id]), 0).state)
  expect(countPieces(after) - countPieces(document)).toBeLessThan(edits.length)
  await server.stop()
})

function copyOf(document: Y.Doc): Y.Doc {
  const copy = new Y.Doc()
  Y.applyUpdate(copy, Y.encodeStateAsUpdate(document))
  return copy
}

function write(document: Y.Doc, clientId: number, wanted: string): void {
  document.clientID = clientId
  writeFromEnd(document, diffToEdits(`${document.getText('body')}`, wanted))
}

function fromStart(document: Y.Doc, edits: TextEdit[]): void {
  writeTexts(document, 'old-build', { title: [], body: edits })
}

function fromEnd(document: Y.Doc, edits: TextEdit[]): void {
  document.clientID = SERVER_CLIENT_IDS['old-build']
  writeFromEnd(document, edits)
}

function writeFromEnd(document: Y.Doc, edits: TextEdit[]): void {
  const body = document.getText('body')
  document.transact(() => {
    for (const { from, to, insert } of edits.toReversed()) {
      body.insert(from, insert)
      body.delete(from + insert.length, to - from)
    }
  })
}
