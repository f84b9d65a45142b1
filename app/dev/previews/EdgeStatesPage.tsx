import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { ThemeProvider } from '@fendles/design/theme/useTheme'
import { StyleSheet, useColorScheme, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { PaperBackground } from '../sketch/PaperBackground'
import { ScreenTitle } from '../sketch/ScreenTitle'
import { SectionLabel } from '../sketch/SectionLabel'
import { usePaperScroll } from '../sketch/usePaperScroll'
import { fonts, useTheme } from '../sketch/useTheme'
import { OfflineSavedBanner } from './OfflineSavedBanner'

/** Shows the banner for notes saved offline, without having to go offline. */
export function EdgeStatesPage() {
  const { top, bottom } = useSafeAreaInsets()
  const { scrollY, bind } = usePaperScroll()
  const mode = useColorScheme() === 'dark' ? 'dark' : 'light'
  return (
    <PaperBackground scrollY={scrollY}>
      <Animated.ScrollView
        {...bind}
        contentContainerStyle={[
          styles.column,
          { paddingTop: top + 12, paddingBottom: bottom + 24 },
        ]}
      >
        <View style={styles.header}>
          <BackArrow />
          <ScreenTitle title="Edge states" suffix="— 1 PATTERN" />
        </View>
        <View style={styles.label}>
          <SectionLabel label="OFFLINE CAPTURE" color="amber" />
        </View>
        {/* The paper follows the phone's light or dark mode, so this sample must too. */}
        <ThemeProvider mode={mode} groundTarget="plain">
          <OfflineSavedBanner itemText="call the plumber tomorrow" />
        </ThemeProvider>
      </Animated.ScrollView>
    </PaperBackground>
  )
}

function BackArrow() {
  return (
    <PlainPressable target="glyph" aria-label="Back" onPress={() => leaveScreen('/')}>
      <AppText style={[styles.arrow, { color: useTheme().ink }]}>←</AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  column: { gap: 20 },
  header: { flexDirection: 'row', alignItems: 'baseline', gap: 12, paddingHorizontal: 15 },
  label: { paddingHorizontal: 15 },
  arrow: { fontFamily: fonts.hand, fontSize: 20 },
})
