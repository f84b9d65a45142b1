import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { MAX_META_WIDTH, TITLE_META_GAP } from './denseRowLayout'
import { denseRowStyles } from './denseRowStyles'

export type MetaRun = { text: string; color?: string }

type Props = { meta?: string | readonly MetaRun[]; prefix?: ReactNode }

/** Additional information at the end of a row, such as a date, a count or a distance. */
export function RowMeta({ meta, prefix }: Props) {
  const { color } = useTheme()
  if (!meta && !prefix) return null
  return (
    <View style={styles.group}>
      {prefix}
      {meta && (
        <AppText
          numberOfLines={1}
          style={[denseRowStyles.meta, styles.text, { color: color.tertiary }]}
        >
          {typeof meta === 'string' ? meta : meta.map(metaRun)}
        </AppText>
      )}
    </View>
  )
}

function metaRun({ text, color }: MetaRun, index: number) {
  return (
    <AppText key={index} style={{ color }}>
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  group: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    flexShrink: 1,
    maxWidth: MAX_META_WIDTH,
    marginLeft: TITLE_META_GAP,
  },
  text: { flexShrink: 1, textAlign: 'right' },
})
