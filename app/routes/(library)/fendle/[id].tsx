import { useLocalSearchParams } from 'expo-router'
import { FendleScreen } from '../../../features/fendles/page/FendleScreen'

export default function FendleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <FendleScreen key={id} fendleId={id} />
}
