import type { ComposerView } from '../capture/composer/composerViews'
import { spokenDraft } from '../voice/spokenDraft'
import type { CaptureTool } from './captureLink'

/** Begins a new note with more than the keyboard. */
export function startTool(tool: CaptureTool, { voice, editor, addFiles }: ComposerView): void {
  const draft = editor.text
  if (!draft) return
  if (tool === 'voice') voice.start(() => spokenDraft(draft))
  else addFiles(tool)
}
