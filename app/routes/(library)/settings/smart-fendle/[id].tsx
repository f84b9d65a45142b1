import { useLocalSearchParams } from 'expo-router'
import { SmartFendleScreen } from '../../../../features/fendles/smart/SmartFendleScreen'

export default function SmartFendleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <SmartFendleScreen key={id} id={id} />
}
