import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { FendleScreen } from '../../../features/fendles/page/FendleScreen'

export default function FendleRoute() {
  const { id, arriving } = useLocalSearchParams<{ id: FendleId; arriving?: string }>()
  return <FendleScreen key={id} fendleId={id} isArriving={arriving === '1'} />
}
