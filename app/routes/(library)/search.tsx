import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../frame/tabs/TabQuerySubscription'
import { SearchScreen } from '../../search/SearchScreen'
import { choicesFromParams, type SearchParams } from '../../search/searchChoices'

export default function SearchRoute() {
  const initial = choicesFromParams(useLocalSearchParams<SearchParams>())
  return (
    <TabQuerySubscription>
      <SearchScreen initial={initial} />
    </TabQuerySubscription>
  )
}
