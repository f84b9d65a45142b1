import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'

export function showLinkAlreadySaved(noteId: string): void {
  const open = { label: 'Open', onPress: () => openNote(noteId) }
  showMessage({ kind: 'receipt', text: 'That link was in your library already', action: open })
}
