import type { FendleId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useFendleMark } from '../useFendleMark'

type Props = {
  /** The fendle whose colour is shown. For a new fendle, this is its parent, or null at the top level. */
  fendleId: FendleId | null
  wording: string
}

export function ColourValue({ fendleId, wording }: Props) {
  const { secondary, wellDeep } = useTheme().color
  const mark = useFendleMark()(fendleId ?? undefined) ?? wellDeep
  return (
    <View style={styles.value}>
      {fendleId !== null && <View style={[styles.square, { backgroundColor: mark }]} />}
      <AppText type="footnote" color={secondary} numberOfLines={2} style={styles.text}>
        {wording}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  value: {
    flexShrink: 1,
    maxWidth: '60%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
  },
  square: { width: 12, height: 12, borderRadius: 3 },
  text: { flexShrink: 1, textAlign: 'right' },
})
