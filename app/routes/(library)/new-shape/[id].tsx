import { NewShapeScreen } from '@fendles/app/features/new-shape/NewShapeScreen'
import { useLocalSearchParams } from 'expo-router'

export default function NewShapeRoute() {
  const { id, putBack } = useLocalSearchParams<{ id: string; putBack?: string }>()
  return <NewShapeScreen key={id} changeSetId={id} startPutBack={putBack === '1'} />
}
