import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { EDITOR_PAGE_VERSION } from '@fendles/core/editor-messages/phoneMessages'
import { connectToApp } from './appChannel'
import { OpenedNote } from './openedNote'
import { showTheme } from './showTheme'

let opened: { sessionId: string; note: OpenedNote } | null = null

const send = await connectToApp(receive)
send('', { type: 'ready', version: EDITOR_PAGE_VERSION })

function receive({ sessionId, message }: Envelope<PhoneMessage>): void {
  if (message.type === 'theme') {
    showTheme(message)
  } else if (message.type === 'open') {
    opened?.note.close()
    const note = new OpenedNote(message, (answer) => send(sessionId, answer))
    opened = { sessionId, note }
    send(sessionId, { type: 'drawn', noteId: message.noteId })
  } else if (opened?.sessionId !== sessionId) {
    // Sent before another note took this one's place.
  } else if (message.type === 'close') {
    opened.note.close()
    opened = null
  } else {
    opened.note.receive(message)
  }
}
