import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import type { Kind } from '@fendles/design/kinds'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

type Props = {
  kind: Kind
  title: string
  /** Such as " · p. 30 of 200" or " · since 27 Feb". */
  qualifier?: string | null
  pill?: { label: string; onPress(): void; testID?: string } | null
  /** From 0 to 1. */
  progress?: number | null
}

/** The state of a thing, such as "Reading" for a book, with a button for the next state. */
export function StateRow({ kind, title, qualifier, pill, progress }: Props) {
  const theme = useTheme()
  const { secondary, hairline } = theme.color
  return (
    <View style={styles.row}>
      <View style={[documentStyles.margins, styles.line]}>
        <AppText type="subhead" style={styles.text}>
          {title}
          {qualifier && (
            <AppText type="callout" color={secondary}>
              {qualifier}
            </AppText>
          )}
        </AppText>
        {pill && <ActionPill {...pill} />}
      </View>
      {progress ? (
        <View
          style={[documentStyles.margins, styles.track, { backgroundColor: kindTint(theme, kind) }]}
        >
          <View
            style={[
              styles.fill,
              { backgroundColor: kindMark(theme, kind), width: `${Math.round(progress * 100)}%` },
            ]}
          />
        </View>
      ) : (
        <RowSeparator color={hairline} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { marginTop: space.s4 },
  line: { minHeight: layout.rowMin, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  // Keeps the text away from the edges if it has several lines.
  text: { flex: 1, paddingVertical: space.s2 },
  track: { height: 4, borderRadius: radius.pill, overflow: 'hidden' },
  fill: { height: '100%' },
})
