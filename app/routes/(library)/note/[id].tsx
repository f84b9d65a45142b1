import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { NoteScreen } from '../../../features/notes/NoteScreen'

export default function NoteRoute() {
  const { id, find } = useLocalSearchParams<{ id: NoteId; find?: string }>()
  return <NoteScreen key={id} noteId={id} find={find} />
}
