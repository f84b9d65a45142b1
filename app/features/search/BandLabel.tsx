import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export function BandLabel({ label, about }: { label: string; about?: string }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.label}>
      <AppText type="headline" role="heading" aria-level={2}>
        {label}
      </AppText>
      {about && (
        <AppText type="footnote" color={secondary}>
          {about}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  label: { paddingTop: space.s5, paddingBottom: space.s1 },
})
