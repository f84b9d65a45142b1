import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'
import { CaptureScreen } from '../composer/CaptureScreen'
import type { ComposerView } from '../composer/composerViews'
import { openDraftFor } from '../saving/openDraftFor'
import { readCaptureLink } from './captureLink'
import { openShared, tellNotRead } from './openShared'
import { startTool } from './startTool'

/** A new note that a link opens, with what the link says. */
export function CaptureLinkScreen() {
  const client = useClient()
  const parameters = useLocalSearchParams()
  const { share, problem, tool, fendleId, thingId } = readCaptureLink(parameters)
  const beginAbout = thingId && (() => beginNoteAbout(client, thingId))
  useEffect(() => {
    if (problem) showMessage({ kind: 'failure', text: problem })
  }, [problem])
  return (
    <CaptureScreen
      // Another link that comes while the page shows begins another note.
      key={JSON.stringify(parameters)}
      prepare={
        share ? () => openShared(client, share).catch(tellNotRead) : (beginAbout ?? undefined)
      }
      onOpen={(composer) => {
        if (fendleId) beginOn(fendleId, composer)
        if (tool) startTool(client, tool, composer)
      }}
    />
  )
}

async function beginNoteAbout(client: LibraryClient, thingId: ThingId): Promise<true> {
  const draft = await openDraftFor(client, (begun) => begun.getChoice().thingIds.includes(thingId))
  draft.choose({ thingIds: [thingId] })
  return true
}

/** What the person chose for a note that they hadn't finished stays. */
function beginOn(fendleId: FendleId, { editor: { text: draft } }: ComposerView): void {
  if (draft?.getChoice().fendleIds.length === 0) draft.choose({ fendleIds: [fendleId] })
}
