import { AppText } from '@fendles/design'
import { SyncIcon } from '@fendles/design/glyphs/icons'
import { DismissX } from '@fendles/design/messages/DismissX'
import { MessageAction } from '@fendles/design/messages/MessageAction'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { UpdateNews } from './createUpdateWatch'

type Props = {
  text: string
  news: Exclude<UpdateNews, 'none'>
  onRestart(): void
  onDismiss(): void
}

export function UpdateBanner({ text, news, onRestart, onDismiss }: Props) {
  const { color, sheet } = useTheme()
  const isReady = news === 'ready'
  const breathing = useWorkingBreath(!isReady)
  const paint = { backgroundColor: color.sheet, borderColor: sheet.borderColor }
  return (
    <View style={[styles.pill, sheet.shadow, paint, { borderWidth: sheet.borderWidth }]}>
      <Animated.View style={breathing}>
        <SyncIcon color={color.accent} size={icon.mark} />
      </Animated.View>
      <AppText type="subhead" role="status" style={styles.text}>
        {isReady ? text : APPLYING[news]}
      </AppText>
      {isReady && (
        <>
          <View style={[styles.divider, { backgroundColor: color.hairline }]} />
          <MessageAction label="Restart" color={color.accent} onPress={onRestart} />
          <DismissX label="Not now" color={color.secondary} onPress={onDismiss} />
        </>
      )}
    </View>
  )
}

const APPLYING = { after_save: 'Updating after save…', restarting: 'Updating…' }

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: space.s3,
    minHeight: 46,
    paddingHorizontal: layout.gutter,
    borderRadius: radius.pill,
  },
  text: { flexShrink: 1 },
  divider: { width: StyleSheet.hairlineWidth, height: 20 },
})
