import { removeFoundTasks, restoreFoundTasks } from '@fendles/client/writes/checklists/foundTasks'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { openNote } from '../../base/frame/navigation/openNote'
import { useClient } from '../../base/library/useClient'
import type { SaveFinds } from '../../parts/notes/receipt/useSaveFinds'

/** Reports the tasks that were found in the last saved notes. Removing them doesn't change the notes. */
export function FoundTasksRow({ finds }: { finds: SaveFinds }) {
  const client = useClient()
  const { noteIds, title } = finds
  const [noteId, ...others] = noteIds
  const tasks = count(finds.count, 'task')

  const remove = () =>
    changeWithMessage({
      change: () => client.write(removeFoundTasks, noteIds),
      undo: (removed) => client.write(restoreFoundTasks, removed),
      did: `Removed ${tasks}`,
      failed: failure({ verb: 'remove', object: 'that' }),
    })

  return (
    <Card padding={0}>
      <MessageLine
        kind="receipt"
        text={`${tasks} found${title === null ? '' : ` in ${title}`}`}
        action={{ label: 'Remove', onPress: remove }}
        onOpen={noteId && others.length === 0 ? () => openNote(noteId) : undefined}
        announce
      />
    </Card>
  )
}
