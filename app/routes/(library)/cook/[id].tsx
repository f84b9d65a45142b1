import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { CookScreen } from '../../../features/recipes/cook/CookScreen'

export default function CookRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return <CookScreen key={id} recipeId={id} />
}
