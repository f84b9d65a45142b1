import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'

export type SyncStripState =
  | { kind: 'offline' }
  /** `progress` goes from 0 to 1. */
  | { kind: 'first-copy' | 'syncing'; progress: number }

const wording = {
  offline: 'OFFLINE · SAVED COPIES',
  'first-copy': 'SYNCING · FIRST COPY',
  syncing: 'SYNCING',
}

/** The thin line above the tabs that explains why the library may be incomplete or out of date. */
export function SyncStrip({ state }: { state: SyncStripState }) {
  const { stone, secondary } = useTheme().color
  return (
    <View testID="sync-strip" style={[styles.strip, { backgroundColor: stone }]}>
      {state.kind !== 'offline' && <Progress share={state.progress} />}
      <AppText color={secondary} style={textStyles.countEyebrow}>
        {wording[state.kind]}
      </AppText>
    </View>
  )
}

function Progress({ share }: { share: number }) {
  const { accent } = useTheme().color
  const percent = Math.round(share * 100)
  return (
    <Animated.View
      role="progressbar"
      aria-label="Downloading your library"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      style={[styles.progress, growing, { width: `${percent}%`, backgroundColor: accent }]}
    />
  )
}

const growing = { transitionProperty: 'width', transitionDuration: 300 } as const

const styles = StyleSheet.create({
  strip: {
    minHeight: 24,
    alignSelf: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
    paddingHorizontal: space.s3,
    overflow: 'hidden',
  },
  progress: { position: 'absolute', left: 0, bottom: 0, height: 3 },
})
