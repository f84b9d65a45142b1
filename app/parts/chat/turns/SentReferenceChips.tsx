import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useRead } from '@fendles/app/base/library/useRead'
import { noteTitlesRead, titlesById } from '@fendles/client/reads/notes/noteTitles'
import { referenceChipLabel } from '@fendles/core/chat/composerText'
import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import type { NoteId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { ChipBase } from '@fendles/design/chips/ChipBase'
import { ChipLabel } from '@fendles/design/chips/ChipLabel'
import { chip } from '@fendles/design/chips/chipGeometry'
import { FilesKindIcon, ImageSourceIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  noteIds: readonly NoteId[]
  attachment?: ChatDisplayMessage['attachment']
}

export function SentReferenceChips({ noteIds, attachment = null }: Props) {
  const { ink } = useTheme().color
  const { data: titles } = useRead(noteIds.length > 0 ? noteTitlesRead(noteIds) : null, titlesById)
  if (noteIds.length === 0 && !attachment) return null
  return (
    <View style={styles.chips}>
      {noteIds.map((id) => {
        const title = titles.get(id) ?? 'this note'
        return (
          <ChipBase key={id} accessibilityLabel={title} onPress={() => openNote(id)}>
            <ChipLabel color={ink}>{referenceChipLabel(title)}</ChipLabel>
          </ChipBase>
        )
      })}
      {attachment && <SentFile {...attachment} />}
    </View>
  )
}

function SentFile({ kind, name }: NonNullable<ChatDisplayMessage['attachment']>) {
  const { secondary } = useTheme().color
  const Drawing = kind === 'image' ? ImageSourceIcon : FilesKindIcon
  return (
    <View style={styles.file}>
      <Drawing color={secondary} size={icon.mark} />
      <AppText type="caption" color={secondary} numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  chips: {
    maxWidth: '100%',
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: chip.gap,
  },
  file: {
    maxWidth: '100%',
    minHeight: chip.height,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
  },
  name: { flexShrink: 1 },
})
