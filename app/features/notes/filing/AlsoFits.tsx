import { showMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { accessLine } from '@fendles/app/parts/fendles/accessLine'
import { fendleErrorWording } from '@fendles/app/parts/fendles/fendleErrors'
import { usePlannedAccessLine } from '@fendles/app/parts/fendles/picker/usePlannedAccessLine'
import { useCanShareFendles } from '@fendles/app/parts/sharing/useSharing'
import { alsoFitsRead } from '@fendles/client/reads/sharing/alsoFits'
import {
  acceptAlsoFits,
  dismissAlsoFits,
  undoAlsoFits,
} from '@fendles/client/writes/notes/alsoFits'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { haptic } from '@fendles/design/motion/haptics'

/**
 * Suggests adding the note to a fendle that is shared with others, and says who they are. Notes are never added to
 * such a fendle automatically.
 */
export function AlsoFits({ noteId }: { noteId: NoteId }) {
  const client = useClient()
  const [fits] = useRead(useCanShareFendles() ? alsoFitsRead(noteId) : null).data
  const access = usePlannedAccessLine(
    fits ? { noteIds: [noteId], added: [fits.fendleId], leaving: [] } : null,
  )

  async function add(fendle: typeof fits & {}): Promise<void> {
    const suggestion = { noteId, fendleId: fendle.fendleId }
    const changes = await client.write(acceptAlsoFits, suggestion)
    if (changes.length === 0) return
    haptic('sheetCommit')
    const undo = async () => {
      const isBack = await client.write(undoAlsoFits, { ...suggestion, changes })
      if (!isBack) showMessage({ kind: 'failure', text: TOO_LATE, side: 'foot' })
    }
    showMessage({
      kind: 'receipt',
      text: (await accessLine(client, changes)) ?? `Added to ${fendle.name}`,
      action: { label: ACTION.undo, onPress: () => succeedsOrShowsError(undo(), NOT_UNDONE) },
      side: 'foot',
    })
  }
  function answer(key: string): void {
    if (!fits) return
    const suggestion = { noteId, fendleId: fits.fendleId }
    if (key === 'add') void succeedsOrShowsError(add(fits), fendleErrorWording)
    else void succeedsOrShowsError(client.write(dismissAlsoFits, suggestion), NOT_HIDDEN)
  }
  useNotePageSection(
    // Nobody should add the note before they can see who will read it.
    fits && access !== undefined
      ? {
          section: {
            kind: 'actions',
            text: [`Also fits ${fits.name}.`, access].filter(Boolean).join(' '),
            buttons: [
              { key: 'add', text: 'Add' },
              { key: 'no', text: 'No' },
            ],
          },
          name: 'alsoFits',
          onPress: answer,
        }
      : null,
  )
  return null
}

const TOO_LATE = failure({ verb: 'undo', object: 'that', detail: 'its fendles changed since' })
const NOT_UNDONE = failure({ verb: 'undo', object: 'that' })
const NOT_HIDDEN = 'Couldn’t hide that suggestion. Nothing was changed.'
