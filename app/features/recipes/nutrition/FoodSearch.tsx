import { useDebounced } from '@fendles/app/base/frame/useDebounced'
import { useClient } from '@fendles/app/base/library/useClient'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import type { ChosenFood, FoodRecord } from '@fendles/core/recipes/records/recordContents'
import { AppText, Row, SheetShell } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useAnnounceResults } from '@fendles/design/messages/useAnnounceResults'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { energyIn100g } from './foodEnergy'

type Props = {
  ingredientName: string
  onPick(food: ChosenFood): Promise<void>
  onCancel(): void
}

export function FoodSearch({ ingredientName, onPick, onCancel }: Props) {
  const { secondary } = useTheme().color
  const [typed, setTyped] = useState(ingredientName)
  const { foods, status, retry } = useFoodSearch(typed)
  useAnnounceResults({ count: foods.length, isAnswered: status === 'found', searchKey: typed })
  const locale = phoneLocale()
  const line = status === 'found' && foods.length === 0 ? 'No foods found' : LINES[status]
  return (
    <SheetShell
      variant="editor"
      title={ingredientName}
      pinned={
        <View style={styles.search}>
          <SearchField
            value={typed}
            onChangeText={setTyped}
            placeholder="Search foods"
            label="Search foods"
            testID="food-search"
          />
        </View>
      }
      buttons={[{ label: 'Cancel', variant: 'secondary', onPress: onCancel }]}
      testID="food-search-page"
    >
      <View style={styles.found}>
        {foods.map((food, index) => (
          <Row
            key={food.id}
            title={food.name}
            fact={energyIn100g(food, locale) ?? undefined}
            last={index === foods.length - 1}
            onPress={() => onPick({ type: 'usda', fdcId: food.id, record: food })}
            testID="food-found"
          />
        ))}
        {line && (
          <AppText type="callout" color={secondary} aria-live="polite" style={styles.line}>
            {line}
          </AppText>
        )}
        {status === 'failed' && <TextButton label={RECIPE_WORDING.tryAgain} onPress={retry} />}
      </View>
    </SheetShell>
  )
}

const LINES = {
  nothing: null,
  found: null,
  looking: 'Searching',
  offline: RECIPE_WORDING.needsConnection,
  failed: 'Couldn’t search the foods',
}

const DEBOUNCE_MS = 250
const MAX_QUERY_LENGTH = 80

/** Foods without an id can't be chosen. */
type FoundFood = FoodRecord & { id: number }

function useFoodSearch(typed: string) {
  const client = useClient()
  const isOnline = useOnline()
  const words = typed.replace(/\s+/g, ' ').trim().slice(0, MAX_QUERY_LENGTH).trim()
  const query = useDebounced(words, DEBOUNCE_MS)
  const { data, isFetching, isError, refetch } = useQuery({
    queryKey: ['foodSearch', query],
    queryFn: () => openRecipeNetwork(client).searchFoods(query),
    enabled: isOnline && query !== '',
    retry: 1,
    // Offline, the foods of the previous search would look like the answer.
    placeholderData: isOnline ? keepPreviousData : undefined,
  })
  const status = () => {
    if (words === '') return 'nothing'
    if (!isOnline) return 'offline'
    if (isFetching || words !== query) return 'looking'
    return isError ? 'failed' : 'found'
  }
  const foods = words === '' ? [] : (data ?? [])
  return {
    foods: foods.filter((food): food is FoundFood => typeof food.id === 'number'),
    status: status(),
    retry: () => void refetch(),
  } as const
}

const styles = StyleSheet.create({
  /** Keeps the sheet from changing its height with every letter typed. */
  found: { minHeight: 7 * layout.rowMin },
  search: { marginHorizontal: layout.gutter, marginVertical: space.s2 },
  line: { marginHorizontal: layout.gutter, marginVertical: space.s3 },
})
