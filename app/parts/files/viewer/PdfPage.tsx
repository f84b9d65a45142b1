import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { FileCard } from './FileCard'

export type PdfPageProps = { file: NoteFile; address: string; firstPage?: number }

/** Android's web view can't display PDFs, so this offers to open them in another app. */
export function PdfPage({ file }: PdfPageProps) {
  return <FileCard file={file} />
}
