import { NoteReadingsScreen } from '@fendles/app/features/recipes/reading/NoteReadingsScreen'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function NoteReadingsRoute() {
  const { id } = useLocalSearchParams<{ id: NoteId }>()
  return <NoteReadingsScreen key={id} noteId={id} />
}
