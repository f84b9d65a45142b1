import { useLocalSearchParams } from 'expo-router'
import { NoteScreen } from '../../../features/notes/NoteScreen'

export default function NoteRoute() {
  const { id, find } = useLocalSearchParams<{ id: string; find?: string }>()
  return <NoteScreen key={id} noteId={id} find={find} />
}
