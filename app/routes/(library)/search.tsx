import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../base/frame/tabs/TabQuerySubscription'
import { SearchScreen } from '../../features/search/SearchScreen'
import { choicesFromParams, type SearchParams } from '../../features/search/searchChoices'

export default function SearchRoute() {
  const initial = choicesFromParams(useLocalSearchParams<SearchParams>())
  return (
    <TabQuerySubscription>
      <SearchScreen initial={initial} />
    </TabQuerySubscription>
  )
}
