import { useMe } from '@fendles/app/base/person/personRecord'
import { SHARING_WORDING } from '@fendles/core/wire/sharingStatus'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** Says that shared content is hidden because this version of the app is too old for it. */
export function SharingNotice() {
  const { secondary } = useTheme().color
  const { data: person } = useMe()
  if (person?.sharing?.state !== 'update_required') return null
  return (
    <AppText type="footnote" color={secondary} role="status" style={styles.notice}>
      {SHARING_WORDING.updateToSeeSharedNotes}
    </AppText>
  )
}

const styles = StyleSheet.create({
  notice: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
})
