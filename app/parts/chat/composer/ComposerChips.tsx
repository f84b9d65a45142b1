import { useRead } from '@fendles/app/base/library/useRead'
import { noteTitlesRead, titlesById } from '@fendles/client/reads/notes/noteTitles'
import { type NoteReference, referenceChipLabel } from '@fendles/core/chat/composerText'
import type { ChatAttachment } from '@fendles/core/wire/chat'
import { ChipBase } from '@fendles/design/chips/ChipBase'
import { ChipLabel } from '@fendles/design/chips/ChipLabel'
import { chip } from '@fendles/design/chips/chipGeometry'
import {
  ClearIcon,
  FilesKindIcon,
  ImageSourceIcon,
  NotesKindIcon,
} from '@fendles/design/glyphs/icons'
import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  references: readonly NoteReference[]
  attachment: ChatAttachment | null
  onRemoveNote(reference: NoteReference): void
  onRemoveFile(): void
}

export function ComposerChips({ references, attachment, onRemoveNote, onRemoveFile }: Props) {
  const ids = references.map(({ id }) => id)
  const { data: titles } = useRead(ids.length > 0 ? noteTitlesRead(ids) : null, titlesById)
  if (references.length === 0 && !attachment) return null
  return (
    <View {...keepTextFocus} style={styles.chips}>
      {references.map((reference) => (
        <RemovableChip
          key={reference.id}
          glyph={NotesKindIcon}
          label={titles.get(reference.id) ?? reference.title}
          onRemove={() => onRemoveNote(reference)}
        />
      ))}
      {attachment && (
        <RemovableChip
          glyph={attachment.kind === 'image' ? ImageSourceIcon : FilesKindIcon}
          label={attachment.name}
          onRemove={onRemoveFile}
        />
      )}
    </View>
  )
}

type ChipProps = { glyph: typeof NotesKindIcon; label: string; onRemove(): void }

function RemovableChip({ glyph: Drawing, label, onRemove }: ChipProps) {
  const { accent, accentSoft } = useTheme().color
  return (
    <ChipBase fill={accentSoft} accessibilityLabel={`Remove ${label}`} onPress={onRemove}>
      <View style={styles.content}>
        <Drawing color={accent} size={chip.typeIconSize} />
        <ChipLabel color={accent}>{referenceChipLabel(label)}</ChipLabel>
        <ClearIcon color={accent} size={chip.clearSize} />
      </View>
    </ChipBase>
  )
}

const styles = StyleSheet.create({
  chips: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingTop: space.s3,
    paddingHorizontal: space.s2,
  },
  content: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 6 },
})
