import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { applyUpdateKeepingLines } from './applyUpdateKeepingLines'
import { editText } from './editText'
import { initialNoteState } from './initialNoteState'
import { SERVER_CLIENT_IDS } from './writerIds'

const LINE = 'Pay the bill'
const TEXT = `Shop\n${LINE}\nTea`

function openCopy(clientID: number) {
  const document = new Y.Doc()
  Y.applyUpdate(document, initialNoteState({ title: '', body: TEXT }))
  document.clientID = clientID
  return { document, body: document.getText('body'), vector: Y.encodeStateVector(document) }
}

/** Receives an update as the server and devices do. */
function receive(
  { document, body }: ReturnType<typeof openCopy>,
  update: Uint8Array,
  seen: Uint8Array,
) {
  editText(body, applyUpdateKeepingLines(document, { update, seen: Y.decodeStateVector(seen) }))
}

test.each([
  ['start', 0, '\n', ''],
  ['middle', 4, '\n', ''],
  ['end', LINE.length, '\n', ''],
  ['start', 0, '', '\n'],
  ['middle', 4, '', '\n'],
  ['end', LINE.length, '', '\n'],
])(
  'restores a deleted line only once if the answer about words at its %s was lost',
  (_place, at, before, after) => {
    for (const [phoneId, tabletId] of [
      [1, 2],
      [2, 1],
    ]) {
      const server = openCopy(SERVER_CLIENT_IDS['old-build'])
      const phone = openCopy(phoneId ?? 0)
      const tablet = openCopy(tabletId ?? 0)
      phone.body.insert(5 + at, ' now ')
      const typed = Y.encodeStateAsUpdate(phone.document, phone.vector)
      receive(server, typed, Y.encodeStateVector(phone.document))

      tablet.body.delete(5 - before.length, (before + LINE + after).length)
      receive(
        server,
        Y.encodeStateAsUpdate(tablet.document, tablet.vector),
        Y.encodeStateVector(tablet.document),
      )
      const restored = server.body.toString()
      expect(restored).toContain(`${LINE.slice(0, at)} now ${LINE.slice(at)}`)

      receive(server, typed, Y.encodeStateVector(phone.document))
      receive(phone, Y.encodeStateAsUpdate(server.document, phone.vector), phone.vector)
      expect(phone.body.toString()).toBe(restored)
    }
  },
)

test('restores both lines if two people each wrote in the line that the other deleted', () => {
  const [server, phone, tablet] = [
    openCopy(SERVER_CLIENT_IDS['old-build']),
    openCopy(1),
    openCopy(2),
  ]
  phone.body.insert(TEXT.indexOf('the'), 'now ')
  phone.body.delete('Shop\nPay now the bill'.length, '\nTea'.length)
  tablet.body.insert(TEXT.indexOf('Tea'), 'green ')
  tablet.body.delete('Shop'.length, `\n${LINE}`.length)
  for (const { document, vector } of [phone, tablet]) {
    receive(server, Y.encodeStateAsUpdate(document, vector), Y.encodeStateVector(document))
  }
  receive(tablet, Y.encodeStateAsUpdate(server.document, tablet.vector), tablet.vector)
  expect(tablet.body.toString()).toBe('Shop\nPay now the bill\ngreen Tea')
})

test('restores a line if the person who deleted it has also deleted newer words', () => {
  const [server, phone, tablet] = [
    openCopy(SERVER_CLIENT_IDS['old-build']),
    openCopy(1),
    openCopy(2),
  ]
  tablet.body.insert(TEXT.length, '\nEggs')
  for (const { document } of [server, phone]) {
    Y.applyUpdate(document, Y.encodeStateAsUpdate(tablet.document))
  }
  phone.body.insert(`${TEXT}\nEggs`.length, ' and ham')
  const seen = Y.encodeStateVector(server.document)
  receive(server, Y.encodeStateAsUpdate(phone.document, seen), seen)
  tablet.body.insert(0, 'Work')
  tablet.body.delete(0, 'Work'.length)
  tablet.body.delete(TEXT.length, '\nEggs'.length)
  receive(server, Y.encodeStateAsUpdate(tablet.document, seen), seen)
  expect(server.body.toString()).toBe(`${TEXT}\nEggs and ham`)
})
