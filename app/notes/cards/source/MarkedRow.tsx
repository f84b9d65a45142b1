import { AppText } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { CardRow } from '../kit/CardRow'

type Props = Omit<ComponentProps<typeof CardRow>, 'lead'> & {
  /** A number or a time, beside the first line of the words. */
  mark: string
  /** The same in a whole list, so that its words line up. */
  markWidth: number
  markColor: string
}

/** A row of a list in which each has its number or its time. */
export function MarkedRow({ mark, markWidth, markColor, children, ...row }: Props) {
  return (
    <CardRow {...row}>
      <View style={styles.row}>
        <AppText type="callout" color={markColor} tabular style={{ minWidth: markWidth }}>
          {mark}
        </AppText>
        <View style={styles.words}>{children}</View>
      </View>
    </CardRow>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.s2 },
  words: { flex: 1 },
})
