import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { FendleLinkScreen } from '../../../features/sharing/FendleLinkScreen'

export default function FendleLinkRoute() {
  const { id } = useLocalSearchParams<{ id: FendleId }>()
  return <FendleLinkScreen key={id} fendleId={id} />
}
