import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { META_MAX_WIDTH, TITLE_META_GAP } from './denseRowLayout'
import { denseRowStyles } from './denseRowStyles'

/** A part of the meta text, in a colour of its own where one is given. */
export type MetaRun = { text: string; color?: string }

type Props = { meta?: string | readonly MetaRun[]; prefix?: ReactNode }

/** What a row says beside its title: a date, a count, a distance. */
export function RowMeta({ meta, prefix }: Props) {
  const { color } = useTheme()
  if (!meta && !prefix) return null
  return (
    <View style={styles.group}>
      {prefix}
      {meta && (
        <AppText
          numberOfLines={1}
          style={[denseRowStyles.meta, styles.words, { color: color.tertiary }]}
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
    maxWidth: META_MAX_WIDTH,
    marginLeft: TITLE_META_GAP,
  },
  words: { flexShrink: 1, textAlign: 'right' },
})
