import { NoteScreen } from '@fendles/app/features/notes/NoteScreen'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function NoteRoute() {
  const { id, find } = useLocalSearchParams<{ id: NoteId; find?: string }>()
  return <NoteScreen key={id} noteId={id} find={find} />
}
