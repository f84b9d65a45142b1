import { askDecision } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import type { TaskVerb } from '@fendles/client/writes/tasks/changeTask'
import { numberWording } from '@fendles/core/wording/count'
import { decision } from '@fendles/core/wording/decision'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { hiddenWording } from './bulkWording'
import type { SelectionVerb } from './SelectionVerbButton'
import type { SelectableTask } from './selectableRow'
import { changingTasks, type PickedTaskChange } from './taskChanges'
import { useBulkChange } from './useBulkChange'

type Picked = { selection: Selection; tasks: readonly SelectableTask[] }

export function useTaskVerbs({ selection, tasks }: Picked) {
  const client = useClient()
  const { change, progress } = useBulkChange({ idsOf: tasksOf, onChanged: selection.release })

  function changeAll(verb: TaskVerb, chosen: readonly SelectableTask[]): void {
    const ids = chosen.map(({ id }) => id)
    void change(ids, changingTasks(client, verb, ids))
  }

  const open = tasks.filter(({ done }) => !done)
  const done = tasks.filter(({ done }) => done)
  const verbs: SelectionVerb[] = [
    ...(open.length > 0
      ? [{ label: 'Mark tasks done', onPress: () => changeAll('complete', open) }]
      : []),
    ...(done.length > 0
      ? [{ label: 'Reopen tasks', onPress: () => changeAll('reopen', done) }]
      : []),
    {
      label: 'Delete tasks',
      destructive: true,
      onPress: () =>
        askDecision(deleteQuestion(tasks.length, hiddenWording(selection)), () =>
          changeAll('delete', tasks),
        ),
    },
  ]
  return { verbs, progress }
}

const tasksOf = ({ taskIds }: PickedTaskChange) => taskIds

function deleteQuestion(taskCount: number, hidden: string | null) {
  return decision({
    question: `Delete tasks (${numberWording(taskCount)})?`,
    body: [hidden, 'Their notes stay in your library.'].filter(Boolean).join(' '),
    confirm: 'Delete tasks',
    destructive: true,
  })
}
