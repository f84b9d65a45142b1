import { askToConfirm } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import { eventsAtPlacesRead } from '@fendles/client/reads/events/eventsAtPlaces'
import { fendlesOfAnyThingRead } from '@fendles/client/reads/fendles/fendlesOfAny'
import { readOnce } from '@fendles/client/reads/makeRead'
import type { DeletedThing } from '@fendles/client/writes/things/deleteSavedThing'
import { lostPlaceWording } from '@fendles/core/events/lostPlaceWording'
import { count } from '@fendles/core/wording/count'
import { decision } from '@fendles/core/wording/decision'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { askDeleteThere } from '../../phone-calendar/askDeleteThere'
import { hiddenWording } from './bulkWording'
import type { SelectionVerb } from './SelectionVerbButton'
import type { SelectableThing } from './selectableRow'
import { deletingThings, filingThings, markingRecipesMade } from './thingChanges'
import { useBulkChange } from './useBulkChange'
import { useFendleChoice } from './useFendleChoice'

type Picked = {
  selection: Selection
  things: readonly SelectableThing[]
  areRecipes: boolean
}

export function useThingVerbs({ selection, things, areRecipes }: Picked) {
  const client = useClient()
  const { change, progress } = useBulkChange({ idsOf: thingOf, onChanged: selection.release })
  const ids = things.map(({ id }) => id)
  const { choose, choice } = useFendleChoice(fendlesOfAnyThingRead(ids), (fendles) =>
    change(ids, filingThings(client, fendles)),
  )
  async function askAndDelete(): Promise<void> {
    const [here] = await readOnce(client.db, eventsAtPlacesRead(ids))
    const about = { hidden: hiddenWording(selection), eventsThere: here?.events ?? 0 }
    if (!(await askToConfirm(deleteQuestion(things, about)))) return
    const deleteChoice = await askDeleteThere(client, ids)
    if (deleteChoice !== 'cancel') await change(ids, deletingThings(client, deleteChoice))
  }
  const remove: SelectionVerb = {
    label: 'Delete',
    destructive: true,
    onPress: askAndDelete,
  }
  const ofRecipes: SelectionVerb[] = [
    { label: 'Add to fendle', onPress: choose },
    { label: 'Made it', onPress: () => void change(ids, markingRecipesMade(client)) },
  ]
  return { verbs: areRecipes ? [...ofRecipes, remove] : [remove], progress, choice }
}

const thingOf = ({ thingId }: Pick<DeletedThing, 'thingId'>) => [thingId]

const WITH_ALL_DATES = 'Repeating events are deleted with all their dates, past ones too.'

type About = { hidden: string | null; eventsThere: number }

function deleteQuestion(things: readonly SelectableThing[], { hidden, eventsThere }: About) {
  const repeats = things.some((thing) => thing.repeats)
  const body = [
    hidden,
    'Their notes stay in your library.',
    lostPlaceWording(eventsThere),
    repeats && WITH_ALL_DATES,
  ]
  return decision({
    question: `Delete ${count(things.length, things[0]?.noun ?? 'thing')}?`,
    body: body.filter(Boolean).join(' '),
    confirm: 'Delete',
    destructive: true,
  })
}
