import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'

type SendToApp = (sessionId: string, message: PageMessage) => void

type NativeShell = { postMessage(text: string): void }

declare global {
  interface Window {
    /** In a web view: there when the page loads. */
    ReactNativeWebView?: NativeShell
    /** What the app calls in a web view. */
    receiveFromApp?: (envelope: string) => void
  }
}

/** Joins the page to the app that loaded it, and to nobody else. */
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
  // Not as text: it may bring files.
  return (sessionId, message) => port.postMessage({ sessionId, message })
}

/** The frame around this page hands over one end of a channel, once. */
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
