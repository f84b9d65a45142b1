import { NotFoundScreen } from '@fendles/app/base/frame/NotFoundScreen'
import { kindOfList } from '@fendles/app/base/frame/navigation/openThingList'
import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { RecipesScreen } from '@fendles/app/features/recipes/list/RecipesScreen'
import { ThingListScreen } from '@fendles/app/features/things/lists/ThingListScreen'
import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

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
