import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { NoteReadingsScreen } from '../../../../features/recipes/reading/NoteReadingsScreen'

export default function NoteReadingsRoute() {
  const { id } = useLocalSearchParams<{ id: NoteId }>()
  return <NoteReadingsScreen key={id} noteId={id} />
}
