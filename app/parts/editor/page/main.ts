import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { EDITOR_PAGE_VERSION } from '@fendles/core/editor-messages/phoneMessages'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { connectToApp } from './appChannel'
import { continueAfterSheets } from './continueAfterSheets'
import { createNoteHistories } from './noteHistories'
import { OpenedNote } from './openedNote'
import { showTheme } from './showTheme'

/** By session id. At most one note is shown; the others wait until their screens are in front again. */
const notes = new Map<string, OpenedNote>()
const histories = createNoteHistories()
let shownId = ''

continueAfterSheets()
const send = await connectToApp(receive)
send('', { type: 'ready', version: EDITOR_PAGE_VERSION })

function receive({ sessionId, message }: Envelope<PhoneMessage>): void {
  const note = notes.get(sessionId)
  if (message.type === 'theme') {
    showTheme(message)
  } else if (message.type === 'open') {
    notes.get(shownId)?.leave()
    shownId = sessionId
    if (note) note.comeBack(message)
    else {
      const history = histories.open(message.noteId, bytesOfBase64(message.state))
      notes.set(sessionId, new OpenedNote(message, history, (answer) => send(sessionId, answer)))
    }
    send(sessionId, { type: 'drawn', noteId: message.noteId })
  } else if (message.type === 'close') {
    if (note) histories.keep(note.noteId, note.close())
    notes.delete(sessionId)
  } else if (shownId !== sessionId) {
    // Ignore messages for notes that aren't shown.
  } else if (message.type === 'leave') {
    note?.leave()
    shownId = ''
  } else {
    note?.receive(message)
  }
}
