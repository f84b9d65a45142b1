import { AppText, ListGroup } from '@fendles/design'
import { layout } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

export function TaskSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.section}>
      <AppText type="headline" role="heading" aria-level={2}>
        {title}
      </AppText>
      <ListGroup>{children}</ListGroup>
    </View>
  )
}

const styles = StyleSheet.create({ section: { gap: layout.titleGap } })
