import { FendleScreen } from '@fendles/app/features/fendles/page/FendleScreen'
import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function FendleRoute() {
  const { id, arriving } = useLocalSearchParams<{ id: FendleId; arriving?: string }>()
  return <FendleScreen key={id} fendleId={id} isArriving={arriving === '1'} />
}
