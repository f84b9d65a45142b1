import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = {
  label: string
  /** The text before the link, such as "New here?". */
  prompt?: string
  disabled?: boolean
  onPress(): void
}

export function TextLink({ label, prompt, disabled = false, onPress }: Props) {
  const { secondary, accent, tertiary } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      role="link"
      disabled={disabled}
      onPress={onPress}
      aria-label={prompt ? `${prompt} ${label}` : label}
      style={styles.link}
    >
      <AppText type="callout" color={secondary} style={styles.text}>
        {prompt && `${prompt} `}
        <AppText type="subhead" color={disabled ? tertiary : accent}>
          {label.replaceAll(' ', '\u00A0')}
        </AppText>
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  link: { alignSelf: 'center', paddingVertical: space.s3 },
  text: { textAlign: 'center' },
})
