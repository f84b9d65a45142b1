import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { missingUpdate } from '@fendles/core/note-document/missingUpdate'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import type { NoteText } from '../link/noteText'
import { PhoneNoteLink } from '../link/PhoneNoteLink'
import { createEditorHost } from './createEditorHost'

const noteId = idFrom<NoteId>('note')

test.each<[string, (body: Y.Text) => void, string]>([
  ['typed text', (body) => body.insert(4, '!'), 'Buy Milk!'],
  ['deleted text', (body) => body.delete(0, 1), 'Buy ilk'],
])('keeps text edits made while the editor closes the note: %s', async (_, change, expected) => {
  const host = createEditorHost()
  const say = (message: object) => host.receive({ sessionId: 'opening', message })
  const handOver = (update: Uint8Array) => say({ type: 'update', update: base64OfBytes(update) })
  const page = new Y.Doc()
  page.on('update', (update: Uint8Array, origin: unknown) => origin === 'app' || handOver(update))

  function receive({ message }: Envelope<PhoneMessage>): void {
    if (message.type === 'read') say({ type: 'read-result', requestId: message.requestId })
    if (message.type === 'leave') change(page.getText('body'))
    if (message.type !== 'open') return
    const state = bytesOfBase64(message.state)
    Y.applyUpdate(page, state, 'app')
    const stateVector = Y.encodeStateVectorFromUpdate(state)
    const lacking = missingUpdate(page, { stateVector, update: state })
    if (lacking) handOver(lacking)
    say({ type: 'drawn', noteId })
  }
  host.setFrame({ post: (envelope) => receive(JSON.parse(envelope)) })
  host.setFonts([])
  say({ type: 'ready', version: 1 })

  const doc = new Y.Doc()
  Y.applyUpdate(doc, initialNoteState({ title: '', body: 'Milk' }))
  const text: NoteText = {
    noteId,
    doc,
    getSnapshot: () => ({ status: { editable: true } }),
    subscribe: () => () => {},
    flushLocal: async () => {},
  }
  async function show() {
    const onOutgoing = (message: PhoneMessage) => host.send('opening', message)
    const session = new PhoneNoteLink({ id: 'opening', text, onOutgoing })
    const options = { textScale: 1, readOnly: false }
    const leave = host.connect({
      session,
      options,
      autoFocus: false,
      getReadingPlace: () => null,
      onMessage() {},
      onFailure() {},
    })
    await host.finishTyping()
    return leave
  }
  const leave = await show()
  leave()
  await host.finishTyping()
  await show()
  page.getText('body').insert(0, 'Buy ')
  expect(doc.getText('body').toString()).toBe(expected)
})
