import { NotePlacesScreen } from '@fendles/app/features/notes/cards/places/NotePlacesScreen'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function NotePlacesRoute() {
  const { id } = useLocalSearchParams<{ id: NoteId }>()
  return <NotePlacesScreen key={id} noteId={id} />
}
