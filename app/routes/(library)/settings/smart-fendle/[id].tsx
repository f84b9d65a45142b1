import { SmartFendleScreen } from '@fendles/app/features/fendles/smart/SmartFendleScreen'
import { useLocalSearchParams } from 'expo-router'

export default function SmartFendleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <SmartFendleScreen key={id} id={id} />
}
