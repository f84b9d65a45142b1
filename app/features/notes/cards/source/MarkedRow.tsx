import { AppText } from '@fendles/design'
import { icon, space } from '@fendles/design/tokens'
import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { CardRow } from '../kit/CardRow'

type Props = Omit<ComponentProps<typeof CardRow>, 'lead'> & {
  mark: string
  /** The widest number or time in the list, so that the text of all rows is aligned. */
  widestMark: string
  markColor: string
}

/** A row with an optional number or time in front of its text. */
export function MarkedRow({ mark, widestMark, markColor, children, ...row }: Props) {
  return (
    <CardRow {...row}>
      <View style={styles.row}>
        <View style={styles.mark}>
          <AppText type="callout" tabular aria-hidden style={styles.width}>
            {widestMark}
          </AppText>
          <AppText type="callout" color={markColor} tabular>
            {mark}
          </AppText>
        </View>
        <View style={styles.text}>{children}</View>
      </View>
    </CardRow>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.s2 },
  // As wide as the icons next to other text on the card.
  mark: { minWidth: icon.row },
  width: { height: 0, opacity: 0 },
  text: { flex: 1 },
})
