import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'
import { useTitleEnd } from './titleEnd'

type EyebrowProps = {
  /** What kind of thing it is. */
  label: string
  color?: string
  /** How it stands with the person: "read", "owned". */
  state?: string | null
}

/** The small line in capitals over a title. */
export function DocumentEyebrow({ label, color, state }: EyebrowProps) {
  const { ink, tertiary } = useTheme().color
  return (
    <AppText
      numberOfLines={1}
      style={[documentStyles.margins, textStyles.countEyebrow, styles.eyebrow]}
      color={color ?? ink}
    >
      {label}
      {state && <AppText color={tertiary}>{` · ${state}`}</AppText>}
    </AppText>
  )
}

/** The name of the thing that a document is about. */
export function DocumentTitle({ title }: { title: string }) {
  return (
    <View onLayout={useTitleEnd()} style={[documentStyles.margins, styles.title]}>
      <AppText type="title" role="heading" aria-level={1}>
        {title}
      </AppText>
    </View>
  )
}

/** A quiet line of facts. */
export function DocumentMetaLine({ text, lines = 1 }: { text: string; lines?: number }) {
  return (
    <AppText
      type="footnote"
      color={useTheme().color.secondary}
      numberOfLines={lines}
      style={[documentStyles.margins, styles.meta]}
    >
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  eyebrow: { textTransform: 'uppercase' },
  title: { marginTop: space.s2 },
  meta: { marginTop: space.s1 },
})
