import { openUnfiledNotes } from '@fendles/app/base/frame/navigation/openNoteList'
import { useUnfiledCount } from '@fendles/app/parts/notes/list/useUnfiledCount'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { FooterText } from './FooterText'

export function UnfiledFooterRow() {
  const { secondary } = useTheme().color
  const notes = useUnfiledCount()
  if (notes === 0) return null
  const howMany = count(notes, 'note')
  return (
    <PlainPressable
      target="row"
      aria-label={`Unfiled, ${howMany}`}
      onPress={openUnfiledNotes}
      testID="unfiled"
      style={styles.row}
    >
      <FooterText text="Unfiled" />
      <AppText type="footnote" color={secondary}>
        {howMany}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 52, justifyContent: 'center', gap: space.s1, paddingVertical: space.s3 },
})
