import { learnAiConsent } from '@fendles/app/base/person/aiConsent'
import { getWidgetKey } from '@fendles/app/base/platform/widget/widgetKey'
import { spokenDraft } from '@fendles/app/parts/voice/spokenDraft'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import type { ComposerView } from '../composer/composerViews'
import type { CaptureTool } from './captureLink'

/** What a link asks for. `widgetKey` proves that the link comes from the app's own widget. */
type Wanted = { tool: CaptureTool; widgetKey: string | null }

/** Opens the recorder or the file picker for a new note. */
export async function startTool(
  client: LibraryClient,
  { tool, widgetKey }: Wanted,
  { voice, editor, addFiles }: ComposerView,
): Promise<void> {
  const draft = editor.text
  if (!draft) return
  if (tool !== 'voice') return addFiles(tool)
  // The link may have just started the app, which doesn't know yet whether AI processing is allowed.
  await learnAiConsent(client)
  const record = () => voice.start(() => spokenDraft(draft))
  const isTrusted = await isFromWidget(widgetKey)
  if (voice.isLeft()) return
  if (isTrusted) record()
  // Any web page can create such a link, so ask before recording.
  else showActionMenu([{ label: 'Record', run: record }], { title: 'Record a voice note?' })
}

async function isFromWidget(key: string | null): Promise<boolean> {
  return key !== null && key === (await getWidgetKey().catch(() => null))
}
