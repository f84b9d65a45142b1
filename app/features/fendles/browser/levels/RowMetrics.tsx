import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** An icon with a number. Hidden if `figure` is undefined. */
type Metric = { glyph: Glyph; figure: number | undefined }

type Props = {
  metrics: readonly Metric[]
  children?: ReactNode
}

export function RowMetrics({ metrics, children }: Props) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.line}>
      {metrics.map(
        ({ glyph: Drawing, figure }, index) =>
          figure !== undefined && (
            // biome-ignore lint/suspicious/noArrayIndexKey: the order never changes
            <View key={index} style={styles.metric}>
              <Drawing color={secondary} size={icon.caret} />
              <AppText type="footnote" color={secondary} style={styles.figure}>
                {numberWording(figure)}
              </AppText>
            </View>
          ),
      )}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  metric: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  figure: { fontFamily: families.chivoItalic },
})
