import { noteWork } from '@fendles/app/parts/notes/work/noteWork'
import { useWorkBanner } from '@fendles/app/parts/notes/work/useWorkBanner'
import { WorkBanner } from '@fendles/app/parts/notes/work/WorkBanner'
import type { Tidying } from '@fendles/app/parts/voice/createNoteRecorder'
import { useWritingWork } from '@fendles/app/parts/writing/writingWork'
import type { NoteId } from '@fendles/core/ids/recordId'

type Props = { noteId: NoteId; tidying: Tidying; isToolSheetOpen?: boolean }

export function DraftWork({ noteId, tidying, isToolSheetOpen = false }: Props) {
  const { running, proposal } = useWritingWork(noteId)
  const tool = isToolSheetOpen ? null : running?.action
  const banner = useWorkBanner(noteWork({ tool, isTidying: tidying === 'under way' }), {
    tool: proposal?.kind === 'answer' ? 'Done' : null,
    tidying: tidying === 'done' ? 'Cleaned up' : null,
    // Uploads and filing only begin after the note has been saved.
    upload: null,
    filing: null,
  })
  return banner && <WorkBanner {...banner} />
}
