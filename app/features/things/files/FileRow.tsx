import type { ListedFile } from '@fendles/client/reads/listedFiles'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useFontScale } from '@fendles/design/type/fontScale'
import { FileTypeGlyph } from './FileTypeGlyph'
import { fileMeta, fileTypeOf } from './fileFacts'

/** From here on a title and what is said of the file have no room beside each other. */
const LARGE_TEXT = 1.3

type Props = {
  file: ListedFile
  /** The name of its note. */
  title: string
  fendleColor: string | null
  onPress(): void
}

export function FileRow({ file, title, fendleColor, onPress }: Props) {
  const { danger, secondary } = useTheme().color
  const hasLargeText = useFontScale() > LARGE_TEXT
  const meta = fileMeta(file)
  const words = meta.map(({ text }) => text).join('')
  return (
    <DenseRow
      selectionId={file.noteId}
      title={title}
      meta={
        hasLargeText
          ? undefined
          : meta.map(({ text, isProblem }) => ({ text, color: isProblem ? danger : undefined }))
      }
      secondLine={hasLargeText ? words : undefined}
      leading={<FileTypeGlyph type={fileTypeOf(file)} color={secondary} />}
      fendleColor={fendleColor ?? undefined}
      onPress={onPress}
      testID={`file-row-${file.id}`}
    />
  )
}
