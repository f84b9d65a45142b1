import { AppText } from '@fendles/design'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  title: string
  /** Set this for samples that already include the screen's margins. */
  fullWidth?: boolean
  children: ReactNode
}

export function Section({ title, fullWidth = false, children }: Props) {
  return (
    <View style={styles.section}>
      <AppText type="headline" role="heading" aria-level={2}>
        {title}
      </AppText>
      {fullWidth ? <View style={styles.fullWidth}>{children}</View> : children}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: space.s3, marginTop: layout.titleGap },
  fullWidth: { marginHorizontal: -layout.gutter },
})
