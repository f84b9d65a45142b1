import { CookScreen } from '@fendles/app/features/recipes/cook/CookScreen'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function CookRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return <CookScreen key={id} recipeId={id} />
}
