import { count as countWords } from '@fendles/core/wording/count'
import { Row } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import { View } from 'react-native'

export function ConvertOffer({ count, onConvert }: { count: number; onConvert(): void }) {
  const { accent, accentSoft } = useTheme().color
  const wording = `${countWords(count, 'subtask')} read better in a note`
  return (
    <View style={{ backgroundColor: accentSoft }}>
      <Row
        title={CONVERT_TO_NOTE}
        titleColor={accent}
        fact={wording}
        lead={<NotesKindIcon color={accent} size={icon.row} />}
        accessibilityLabel={`${wording}. ${CONVERT_TO_NOTE}`}
        onPress={onConvert}
        chevron
        last
      />
    </View>
  )
}

export const CONVERT_TO_NOTE = 'Make it a note'
