import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { FileViewer } from '../../../../../parts/files/viewer/FileViewer'

export default function FileRoute() {
  const { id, file } = useLocalSearchParams<{ id: NoteId; file: string }>()
  return <FileViewer noteId={id} fileId={file} />
}
