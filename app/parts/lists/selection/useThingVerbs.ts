import type { DeletedThing } from '@fendles/client/writes/things/deleteSavedThing'
import { count } from '@fendles/core/wording/count'
import { decision } from '@fendles/core/wording/decision'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { askDecision } from '../../../base/frame/askDecision'
import { useClient } from '../../../base/library/useClient'
import type { SelectionVerb } from './SelectionVerbButton'
import type { SelectableThing } from './selectableRow'
import { deletingThings } from './thingChanges'
import { useBulkChange } from './useBulkChange'

type Picked = { selection: Selection; things: readonly SelectableThing[] }

/** What can be done to the saved things that are picked. */
export function useThingVerbs({ selection, things }: Picked) {
  const client = useClient()
  const { change, progress } = useBulkChange({ idsOf: thingOf, onChanged: selection.release })
  const ids = things.map(({ id }) => id)
  const remove: SelectionVerb = {
    label: 'Delete',
    destructive: true,
    onPress: () =>
      askDecision(deleteQuestion(things), () => void change(ids, deletingThings(client))),
  }
  return { verbs: [remove], progress }
}

const thingOf = ({ thingId }: DeletedThing) => [thingId]

function deleteQuestion(things: readonly SelectableThing[]) {
  return decision({
    question: `Delete ${count(things.length, things[0]?.noun ?? 'thing')}?`,
    body: 'Their notes stay in your library.',
    confirm: 'Delete',
    destructive: true,
  })
}
