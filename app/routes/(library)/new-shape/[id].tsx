import { useLocalSearchParams } from 'expo-router'
import { NewShapeScreen } from '../../../features/new-shape/NewShapeScreen'

export default function NewShapeRoute() {
  const { id, putBack } = useLocalSearchParams<{ id: string; putBack?: string }>()
  return <NewShapeScreen key={id} changeSetId={id} startPutBack={putBack === '1'} />
}
