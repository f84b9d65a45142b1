import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { copyText } from '@fendles/app/base/frame/copyText'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { whyNotOpened } from '@fendles/app/base/library/originalAddress'
import { useClient } from '@fendles/app/base/library/useClient'
import { shareFile } from '@fendles/app/base/platform/share-sheet/shareFile'
import { soundAddress } from '@fendles/app/parts/voice/player/soundAddress'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { transcriptRead } from '@fendles/client/reads/files/noteRecordings'
import { readOnce } from '@fendles/client/reads/makeRead'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { useAddToNote } from '../additions/useAddToNote'
import { confirmDeleteRecordings } from './confirmDeleteRecordings'
import type { NoteRecording } from './useNoteRecordings'

export function useRecordingMenu(noteId: NoteId, { id, recordedAt }: NoteRecording) {
  const client = useClient()
  const addToNote = useAddToNote(noteId)
  return async (): Promise<void> => {
    const [transcript] = await readOnce(client.db, transcriptRead(id))
    const text = transcript?.text?.trim() ?? ''
    const withTranscript = [
      { label: 'Add words to note', run: () => addToNote(text) },
      {
        label: 'Copy words',
        run: () => copyText(text, { did: 'Words copied', object: 'the words' }),
      },
    ]
    showActionMenu([
      ...(text === '' ? [] : withTranscript),
      { label: 'Share recording', run: () => shareSound(client, { id, noteId, recordedAt }) },
      {
        label: 'Delete recording',
        isDestructive: true,
        run: () => confirmDeleteRecordings(client, noteId, [id]),
      },
    ])
  }
}

async function shareSound(
  client: LibraryClient,
  { id, noteId, recordedAt }: Pick<NoteRecording, 'id' | 'recordedAt'> & { noteId: NoteId },
): Promise<void> {
  const name = `Recording ${dayKeyInZone(recordedAt, activeTimezone())}.wav`
  const sharing = soundAddress(client, { id, noteId }).then((address) =>
    shareFile({ address, name, mime: 'audio/wav' }),
  )
  const failed = failure({ verb: 'share', object: 'that recording' })
  await succeedsOrShowsError(sharing, (error) => whyNotOpened(error, failed))
}
