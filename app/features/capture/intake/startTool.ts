import { learnAiConsent } from '@fendles/app/base/person/aiConsent'
import { getWidgetKey } from '@fendles/app/base/platform/widgetKey'
import { spokenDraft } from '@fendles/app/parts/voice/spokenDraft'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import type { ComposerView } from '../composer/composerViews'
import type { CaptureTool } from './captureLink'

/** `widgetKey`: what the link says to come from the app's own widget. */
type Wanted = { tool: CaptureTool; widgetKey: string | null }

/** Begins a new note with more than the keyboard. */
export async function startTool(
  client: LibraryClient,
  { tool, widgetKey }: Wanted,
  { voice, editor, addFiles }: ComposerView,
): Promise<void> {
  const draft = editor.text
  if (!draft) return
  if (tool !== 'voice') return addFiles(tool)
  // The link may have started the app, which doesn't know yet whether the microphone may start.
  await learnAiConsent(client)
  const record = () => voice.start(() => spokenDraft(draft))
  const isTrusted = await isFromWidget(widgetKey)
  if (voice.isLeft()) return
  if (isTrusted) record()
  // Any page can make such a link, and nobody is to be recorded without knowing.
  else showActionMenu([{ label: 'Record', run: record }], { title: 'Record a voice note?' })
}

async function isFromWidget(key: string | null): Promise<boolean> {
  return key !== null && key === (await getWidgetKey().catch(() => null))
}
