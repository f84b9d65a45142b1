import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'
import { useTitleEnd } from './titleEnd'

type EyebrowProps = {
  label: string
  color?: string
  /** Such as "read" or "owned". */
  state?: string | null
}

/** The small line in capitals above a title. */
export function DocumentEyebrow({ label, color, state }: EyebrowProps) {
  const { ink, tertiary } = useTheme().color
  return (
    <AppText
      numberOfLines={1}
      style={[documentStyles.margins, textStyles.capitalEyebrow]}
      color={color ?? ink}
    >
      {label}
      {state && <AppText color={tertiary}>{` · ${state}`}</AppText>}
    </AppText>
  )
}

type TitleProps = {
  title: string
  onRename?(): void
}

export function DocumentTitle({ title, onRename }: TitleProps) {
  return (
    <View
      onLayout={useTitleEnd()}
      role="heading"
      aria-level={1}
      style={[documentStyles.margins, styles.title]}
    >
      {onRename ? (
        <PlainPressable
          target="row"
          aria-label={`${title}. Rename`}
          onPress={onRename}
          testID="document-rename"
        >
          <AppText type="title">{title}</AppText>
        </PlainPressable>
      ) : (
        <AppText type="title">{title}</AppText>
      )}
    </View>
  )
}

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
  title: { marginTop: space.s2 },
  meta: { marginTop: space.s1 },
})
