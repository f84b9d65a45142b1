import { useLocalSearchParams } from 'expo-router'
import { NoteScreen } from '../../../notes/NoteScreen'

export default function NoteRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <NoteScreen key={id} noteId={id} />
}
