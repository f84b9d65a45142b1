import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { NotePlacesScreen } from '../../../../features/notes/cards/places/NotePlacesScreen'

export default function NotePlacesRoute() {
  const { id } = useLocalSearchParams<{ id: NoteId }>()
  return <NotePlacesScreen key={id} noteId={id} />
}
