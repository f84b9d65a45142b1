import { FileViewer } from '@fendles/app/parts/files/viewer/FileViewer'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function FileRoute() {
  const { id, file, page } = useLocalSearchParams<{ id: NoteId; file: string; page?: string }>()
  return <FileViewer noteId={id} fileId={file} firstPage={Number(page) || undefined} />
}
