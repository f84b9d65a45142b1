import { AppText } from '@fendles/design'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useBreathing, useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'

/** Appears only if the work takes more than a moment. */
export function WorkingView({ phrase }: { phrase: string }) {
  const { accent, secondary } = useTheme().color
  const isSlow = useReadWait(true)
  const breathing = useBreathing(useSkeletonBreath(isSlow))
  if (!isSlow) return null
  return (
    <View style={styles.screen}>
      <Animated.View style={[styles.dot, { backgroundColor: accent }, breathing]} />
      <AppText type="callout" role="status" color={secondary}>
        {phrase}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s3,
  },
  dot: { width: 8, height: 8, borderRadius: 4 },
})
