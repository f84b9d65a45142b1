import { AppText } from '@fendles/design'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  type: TextStyleName
  /** The vertical padding of the text next to the control. */
  room?: number
  children: ReactNode
}

/** Aligns a control with the first line of the text next to it, at any text size. */
export function OnFirstLine({ type, room = 0, children }: Props) {
  return (
    <View style={styles.place}>
      {children}
      <AppText aria-hidden type={type} style={{ paddingVertical: room }}>
        {'\u200b'}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  place: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start' },
})
