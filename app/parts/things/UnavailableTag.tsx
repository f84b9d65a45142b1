import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

/** Marks an article or website that is no longer online. */
export function UnavailableTag() {
  const { stone, secondary } = useTheme().color
  return (
    <View style={[styles.tag, { backgroundColor: stone }]}>
      <AppText numberOfLines={1} color={secondary} style={textStyles.capitalEyebrow}>
        Unavailable
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  tag: { paddingHorizontal: 6, paddingVertical: 1, borderRadius: 3 },
})
