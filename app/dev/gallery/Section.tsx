import { V2Text } from '@fendles/design'
import type { DesignTheme } from '@fendles/design/theme/designTheme'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  theme: DesignTheme
  title: string
  /** The samples keep the screen's margin by themselves. */
  fullWidth?: boolean
  children: ReactNode
}

/** A titled group of samples. */
export function Section({ theme, title, fullWidth = false, children }: Props) {
  return (
    <View style={styles.section}>
      <V2Text style="headline" color={theme.color.ink} role="heading" aria-level={2}>
        {title}
      </V2Text>
      {fullWidth ? <View style={styles.fullWidth}>{children}</View> : children}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: space.s3, marginTop: layout.titleGap },
  fullWidth: { marginHorizontal: -layout.gutter },
})
