import { FendleLinkScreen } from '@fendles/app/features/sharing/FendleLinkScreen'
import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function FendleLinkRoute() {
  const { id } = useLocalSearchParams<{ id: FendleId }>()
  return <FendleLinkScreen key={id} fendleId={id} />
}
