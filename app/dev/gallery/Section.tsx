import { V2Text } from '@fendles/design'
import type { DesignTheme } from '@fendles/design/theme/designTheme'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = { theme: DesignTheme; title: string; children: ReactNode }

/** A titled group of samples. */
export function Section({ theme, title, children }: Props) {
  return (
    <View style={styles.section}>
      <V2Text style="headline" color={theme.color.ink} role="heading">
        {title}
      </V2Text>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: space.s3, marginBottom: layout.sectionGap },
})
