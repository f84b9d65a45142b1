import type { NoteFile } from '@fendles/client/reads/noteFiles'
import { FileCard } from './FileCard'

export type PdfPageProps = { file: NoteFile; address: string }

/** Some phones can't display PDFs inside an app. */
export function PdfPage({ file }: PdfPageProps) {
  return <FileCard file={file} />
}
