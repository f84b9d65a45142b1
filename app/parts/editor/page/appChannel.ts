import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'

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

export async function connectToApp(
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
