import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { transcriptRead } from '@fendles/client/reads/noteRecordings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { setStringAsync } from 'expo-clipboard'
import { appLog } from '../../../base/frame/appLog'
import { showMessage } from '../../../base/frame/appMessage'
import { useClient } from '../../../base/library/useClient'
import { shareFile } from '../../../base/platform/shareFile'
import { soundAddress } from '../../../parts/voice/player/soundAddress'
import { useAddToNote } from '../additions/useAddToNote'
import { confirmDeleteRecordings } from './confirmDeleteRecordings'
import type { NoteRecording } from './useNoteRecordings'

/** Opens the menu of what can be done with a recording. */
export function useRecordingMenu(noteId: NoteId, { id, recordedAt }: NoteRecording) {
  const client = useClient()
  const addToNote = useAddToNote(noteId)
  return async (): Promise<void> => {
    const [transcript] = await readOnce(client.db, transcriptRead(id))
    const text = transcript?.text?.trim() ?? ''
    const withTranscript = [
      { label: 'Add words to note', run: () => addToNote(text) },
      { label: 'Copy words', run: () => copyTranscript(text) },
    ]
    showActionMenu([
      ...(text === '' ? [] : withTranscript),
      { label: 'Share recording', run: () => shareSound(client, { id, recordedAt }) },
      {
        label: 'Delete recording',
        isDestructive: true,
        run: () => confirmDeleteRecordings(client, noteId, [id]),
      },
    ])
  }
}

async function copyTranscript(text: string): Promise<void> {
  try {
    await setStringAsync(text)
    showMessage({ kind: 'receipt', text: receipt({ did: 'Words copied' }) })
  } catch {
    showMessage({ kind: 'failure', text: failure({ verb: 'copy', object: 'the words' }) })
  }
}

async function shareSound(
  client: LibraryClient,
  { id, recordedAt }: Pick<NoteRecording, 'id' | 'recordedAt'>,
): Promise<void> {
  try {
    const address = await soundAddress(client, id)
    const name = `Recording ${recordedAt.slice(0, 10)}.wav`
    await shareFile({ address, name, mime: 'audio/wav' })
  } catch (error) {
    appLog.error('recordings.share', { cause: String(error) })
    showMessage({ kind: 'failure', text: failure({ verb: 'share', object: 'that recording' }) })
  }
}
