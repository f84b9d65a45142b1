import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { NotFoundScreen } from '../../../base/frame/NotFoundScreen'
import { kindOfList } from '../../../base/frame/navigation/openThingList'
import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { RecipesScreen } from '../../../features/recipes/list/RecipesScreen'
import { ThingListScreen } from '../../../features/things/lists/ThingListScreen'

export default function ThingListRoute() {
  const { list, fendle } = useLocalSearchParams<{ list: string; fendle?: FendleId }>()
  const kind = kindOfList(list)
  if (!kind) return <NotFoundScreen />
  const fendleId = fendle ?? null
  return (
    <TabQuerySubscription>
      {kind === 'recipe' ? (
        <RecipesScreen key={fendle} fendleId={fendleId} />
      ) : (
        <ThingListScreen key={`${kind} ${fendle}`} kind={kind} fendleId={fendleId} />
      )}
    </TabQuerySubscription>
  )
}
