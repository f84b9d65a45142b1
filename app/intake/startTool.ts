import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { ComposerView } from '../capture/composer/composerViews'
import { addToDraft } from '../capture/files/addToDraft'
import { askForFilesFrom } from '../files/askForFiles'
import { spokenDraft } from '../voice/spokenDraft'
import type { CaptureTool } from './captureLink'

/** Begins a new note with more than the keyboard. */
export function startTool(
  tool: CaptureTool,
  { voice, editor, dispatch }: ComposerView,
  files: LibraryFiles,
): void {
  const draft = editor.text
  if (!draft) return
  if (tool === 'voice') {
    voice.start(() => spokenDraft(draft))
    return
  }
  askForFilesFrom(tool, async (picked) => {
    const message = await addToDraft(files, draft, picked)
    if (message) dispatch({ type: 'pickFailed', message })
  })
}
