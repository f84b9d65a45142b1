import { learnAiConsent } from '@fendles/app/base/person/aiConsent'
import { spokenDraft } from '@fendles/app/parts/voice/spokenDraft'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ComposerView } from '../composer/composerViews'
import type { CaptureTool } from './captureLink'

/** Begins a new note with more than the keyboard. */
export function startTool(
  client: LibraryClient,
  tool: CaptureTool,
  { voice, editor, addFiles }: ComposerView,
): void {
  const draft = editor.text
  if (!draft) return
  if (tool !== 'voice') addFiles(tool)
  // The link may have started the app, which doesn't know yet whether the microphone may start.
  else void learnAiConsent(client).then(() => voice.start(() => spokenDraft(draft)))
}
