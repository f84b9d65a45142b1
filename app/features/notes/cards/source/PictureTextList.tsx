import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import type { ImageText, SourceMedia } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { CardRow } from '../kit/CardRow'
import { SeeAllRow } from '../kit/SeeAllRow'
import { foldTexts, pictureTexts } from './pictureText'

type Props = {
  imageText: readonly ImageText[]
  media: readonly SourceMedia[]
  onAdd(markdown: string): void
}

export function PictureTextList({ imageText, media, onAdd }: Props) {
  const { secondary } = useTheme().color
  const [showsAll, setShowsAll] = useState(false)
  const pictures = pictureTexts(imageText, media)
  if (pictures.length === 0) return null
  const folded = foldTexts(pictures)
  const showAllLabel = showsAll ? null : folded.showAllLabel
  return (
    <>
      <SectionLabel label="Text in the image" />
      {(showsAll ? pictures : folded.shown).map(({ key, counter, lines, markdown }) => (
        <CardRow
          key={key}
          label={lines.map(({ text }) => text).join(', ')}
          menu={() => [
            [{ label: 'Add to note', glyph: CapturePlusIcon, onPress: () => onAdd(markdown) }],
          ]}
          last
        >
          {counter !== null && (
            <AppText type="caption" color={secondary} tabular>
              {counter}
            </AppText>
          )}
          <AppText type="callout">{lines.map(lineText).join('\n')}</AppText>
        </CardRow>
      ))}
      {showAllLabel !== null && (
        <SeeAllRow label={showAllLabel} onPress={() => setShowsAll(true)} />
      )}
    </>
  )
}

function lineText(line: PreviewLine): string {
  if (line.kind === 'task') return `${line.isDone ? '☑' : '☐'} ${line.text}`
  if (line.kind === 'item') return `${line.number === null ? '•' : `${line.number}.`} ${line.text}`
  return line.text
}
