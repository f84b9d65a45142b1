import { useLocalSearchParams } from 'expo-router'
import { FendleScreen } from '../../../fendles/page/FendleScreen'

export default function FendleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <FendleScreen key={id} fendleId={id} />
}
