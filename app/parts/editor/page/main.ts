import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import {
  EDITOR_PAGE_VERSION,
  type EditorFont,
  type EditorTheme,
  type Envelope,
  type PhoneMessage,
} from '@fendles/core/editor-messages/phoneMessages'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { FOCUS_RETURNED } from '@fendles/design/layers/returnFocus'
import { FONT_CHARACTERS } from '@fendles/design/type/fontCharacters'
import { keepCaretInSight } from './caretInSight'
import { createNoteHistories } from './noteHistories'
import { createOpenedNote, type OpenedNote } from './openedNote'

/** By session id. At most one note is shown; the others wait until their screens are in front again. */
const notes = new Map<string, OpenedNote>()
const histories = createNoteHistories()
let shownId = ''

window.addEventListener('message', ({ source, data }) => {
  if (source === window.parent && data === FOCUS_RETURNED) notes.get(shownId)?.goOn()
})
// What a key types goes to the field that has the focus after this event.
window.addEventListener('keydown', () => notes.get(shownId)?.takeKeys(), { capture: true })
window.addEventListener('resize', keepCaretInSight)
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
      notes.set(
        sessionId,
        createOpenedNote(message, history, (answer) => send(sessionId, answer)),
      )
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

type SendToApp = (sessionId: string, message: PageMessage) => void

type NativeShell = { postMessage(text: string): void }

declare global {
  interface Window {
    /** Only exists in a web view. */
    ReactNativeWebView?: NativeShell
    /** Called by the app in a web view. */
    receiveFromApp?: (envelope: string) => void
  }
}

async function connectToApp(
  receive: (envelope: Envelope<PhoneMessage>) => void,
): Promise<SendToApp> {
  const read = (text: string) => receive(JSON.parse(text))
  const shell = window.ReactNativeWebView
  if (shell) {
    window.receiveFromApp = read
    return (sessionId, message) => shell.postMessage(JSON.stringify({ sessionId, message }))
  }
  const port = await portFromParent()
  port.onmessage = ({ data }) => read(data)
  // Not sent as a string, because it may contain files.
  return (sessionId, message) => port.postMessage({ sessionId, message })
}

/** The app is the parent window. It sends one end of a message channel, once. */
function portFromParent(): Promise<MessagePort> {
  return new Promise((resolve) => {
    const take = ({ source, ports: [port] }: MessageEvent) => {
      if (source !== window.parent || !port) return
      window.removeEventListener('message', take)
      resolve(port)
    }
    window.addEventListener('message', take)
  })
}

function showTheme({ mode, colors, fonts = [] }: EditorTheme): void {
  const root = document.documentElement
  root.dataset.mode = mode
  for (const [name, color] of Object.entries(colors)) root.style.setProperty(`--${name}`, color)
  for (const font of fonts) void addFont(font)
}

async function addFont({ family, weight, italic, data }: EditorFont): Promise<void> {
  const style = italic ? 'italic' : 'normal'
  const face = new FontFace(family, bytesOfBase64(data), {
    weight: String(weight),
    style,
    unicodeRange: FONT_CHARACTERS,
  })
  document.fonts.add(await face.load())
}
