import type { ListedFile } from '@fendles/client/reads/files/listedFiles'
import { factLine } from '@fendles/core/wording/factLine'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useLargeText } from '@fendles/design/type/useLargeText'
import { FileTypeGlyph } from './FileTypeGlyph'
import { fileMeta, fileTypeOf } from './fileFacts'

type Props = {
  file: ListedFile
  /** The title of the note that contains the file. */
  title: string
  fendleColor: string | null
  onPress(): void
}

export function FileRow({ file, title, fendleColor, onPress }: Props) {
  const { danger, secondary } = useTheme().color
  const hasLargeText = useLargeText()
  const meta = fileMeta(file)
  // A note without a title can be named after its file.
  const name = file.name !== title && file.name
  const facts = hasLargeText && meta.map(({ text }) => text).join('')
  return (
    <DenseRow
      selectionId={file.noteId}
      title={title}
      meta={
        hasLargeText
          ? undefined
          : meta.map(({ text, isProblem }) => ({ text, color: isProblem ? danger : undefined }))
      }
      secondLine={factLine([name, facts]) ?? undefined}
      leading={<FileTypeGlyph type={fileTypeOf(file)} color={secondary} />}
      fendleColor={fendleColor ?? undefined}
      onPress={onPress}
      testID={`file-row-${file.id}`}
    />
  )
}
