import { useTheme } from '@fendles/design/theme/useTheme'
import { type SyntheticEvent, useEffect, useImperativeHandle, useRef } from 'react'
import type { EditorFrameProps } from './editorFrameProps'
import { editorPageAsset } from './editorPageAsset'

/** The editor page in a browser: alone behind its own walls, with one channel to the app. */
export function EditorFrame({ ref, isHidden = false, onEnvelope }: EditorFrameProps) {
  const port = useRef<MessagePort>(null)
  // The app's ground shows through only where page and frame are both light, or both dark.
  const colorScheme = useTheme().mode
  useImperativeHandle(ref, () => ({ post: (envelope) => port.current?.postMessage(envelope) }), [])
  useEffect(() => {
    if (port.current) port.current.onmessage = ({ data }) => onEnvelope(data)
  })
  useEffect(() => () => port.current?.close(), [])

  const connect = ({ currentTarget }: SyntheticEvent<HTMLIFrameElement>) => {
    // Only the first page that loads here is ours.
    if (port.current) return
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }) => onEnvelope(data)
    port.current = port1
    // Without an origin of its own, the page can't be named.
    currentTarget.contentWindow?.postMessage('', '*', [port2])
  }
  return (
    <iframe
      title="Note"
      src={editorPageAsset.uri}
      sandbox="allow-scripts"
      onLoad={connect}
      tabIndex={isHidden ? -1 : undefined}
      style={{ border: 0, width: '100%', height: '100%', colorScheme }}
    />
  )
}
