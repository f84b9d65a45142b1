import { FilePage } from '@fendles/app/parts/files/viewer/FilePage'
import { ViewerLayer } from '@fendles/app/parts/files/viewer/ViewerLayer'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'

type Props = { file: NoteFile; onClose(): void }

export function DraftFileViewer({ file, onClose }: Props) {
  return (
    <ViewerLayer onClose={onClose} testID="draft-file-viewer">
      <FilePage file={file} isShown onZoom={() => {}} onClose={onClose} />
    </ViewerLayer>
  )
}
