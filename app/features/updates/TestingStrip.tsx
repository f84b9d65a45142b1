import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StatusBar } from 'expo-status-bar'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { openPageOnce } from '../../base/frame/navigation/openPage'
import { testBuildLabel } from './testBuild'

type Props = { number: number; title: string | null }

export function TestingStrip({ number, title }: Props) {
  const { top } = useSafeAreaInsets()
  return (
    <>
      <StatusBar hidden />
      <PlainPressable
        target="chip"
        aria-label={`Testing pull request #${number}. Tap to go back to main.`}
        onPress={() => openPageOnce('/settings/pull-requests')}
        style={[styles.strip, { height: Math.max(top, MIN_STRIP_HEIGHT) }]}
      >
        <AppText type="caption" color={useTheme().color.accent} numberOfLines={1}>
          {testBuildLabel({ number, title })}
        </AppText>
      </PlainPressable>
    </>
  )
}

/** Keeps the strip visible on phones without a status bar. */
const MIN_STRIP_HEIGHT = 20

const styles = StyleSheet.create({
  strip: {
    position: 'absolute',
    top: 0,
    alignSelf: 'center',
    maxWidth: '55%',
    justifyContent: 'center',
  },
})
