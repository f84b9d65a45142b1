import { NoteScreen } from '@fendles/app/features/notes/NoteScreen'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function NoteRoute() {
  const { id, find, card } = useLocalSearchParams<{
    id: NoteId
    find?: string
    card?: 'recording'
  }>()
  return <NoteScreen key={id} noteId={id} find={find} opensOn={card} />
}
