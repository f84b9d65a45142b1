import { useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'
import { heldLink } from '../../../base/account/heldLink'
import { showMessage } from '../../../base/frame/appMessage'
import { useClient } from '../../../base/library/useClient'
import { CaptureScreen } from '../composer/CaptureScreen'
import { readCaptureLink } from './captureLink'
import { openShared, tellNotRead } from './openShared'
import { startTool } from './startTool'

/** A new note that a link opens, with what the link says. */
export function CaptureLinkScreen() {
  const client = useClient()
  const parameters = useLocalSearchParams()
  const { share, problem, tool } = readCaptureLink(parameters)
  useEffect(heldLink.forget, [])
  useEffect(() => {
    if (problem) showMessage({ kind: 'failure', text: problem })
  }, [problem])
  return (
    <CaptureScreen
      // Another link that comes while the page shows begins another note.
      key={JSON.stringify(parameters)}
      prepare={share ? () => openShared(client, share).catch(tellNotRead) : undefined}
      onOpen={(composer) => tool && startTool(client, tool, composer)}
    />
  )
}
