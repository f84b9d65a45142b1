import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { StatusBar } from 'expo-status-bar'
import { useEffect, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeInDown, FadeOutDown } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { openPageOnce } from '../../base/frame/navigation/openPage'
import { HOME_INDICATOR_ZONE } from '../../base/frame/tabs/TabBar'
import { type AppUpdates, appUpdates } from './appUpdates'
import { testBuildLabel, updateBannerText } from './testBuild'
import { UpdateBanner } from './UpdateBanner'

const FADE_MS = 160
const TRAVEL = 16

export function UpdateLayer() {
  return appUpdates && <Layer {...appUpdates} />
}

function Layer({ watch, channel, markShown }: AppUpdates) {
  useEffect(markShown, [markShown])
  const { bottom } = useSafeAreaInsets()
  const news = useSyncExternalStore(watch.subscribe, watch.getNews)
  const running = channel.running()
  const aboveTabs = Math.max(bottom, HOME_INDICATOR_ZONE) + size.tabPill + space.s8
  return (
    <>
      {news !== 'none' && (
        <View style={[styles.place, { bottom: aboveTabs }]}>
          <Animated.View
            entering={FadeInDown.springify()
              .damping(40)
              .stiffness(400)
              .withInitialValues({ opacity: 0, transform: [{ translateY: TRAVEL }] })}
            exiting={FadeOutDown.duration(FADE_MS)}
          >
            <UpdateBanner
              text={updateBannerText(running)}
              news={news}
              onRestart={watch.apply}
              onDismiss={watch.dismiss}
            />
          </Animated.View>
        </View>
      )}
      {running.kind === 'pr' && <TestingStrip {...running} />}
    </>
  )
}

type Props = { number: number; title: string | null }

function TestingStrip({ number, title }: Props) {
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
  place: {
    position: 'absolute',
    left: 0,
    right: 0,
    paddingHorizontal: layout.gutter,
    pointerEvents: 'box-none',
  },
  strip: {
    position: 'absolute',
    top: 0,
    alignSelf: 'center',
    maxWidth: '55%',
    justifyContent: 'center',
  },
})
