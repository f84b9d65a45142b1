import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export type Consequence = { title?: string; body: string }

type Props = Partial<Consequence> & {
  accessChange: string | null
}

/** Explains the consequences of the choice, above the confirm button. */
export function PickerConfirm({ title, body, accessChange }: Props) {
  const { secondary, hairlineOnCard } = useTheme().color
  if (body === undefined && accessChange === null) return null
  return (
    <View testID="picker-confirm" style={[styles.confirm, { borderTopColor: hairlineOnCard }]}>
      {title !== undefined && <AppText type="name">{title}</AppText>}
      {body !== undefined && (
        <AppText type="footnote" aria-live="polite" color={secondary}>
          {body}
        </AppText>
      )}
      {accessChange !== null && (
        <AppText type="subhead" aria-live="polite">
          {accessChange}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  confirm: { gap: space.s1, padding: grid.margin, borderTopWidth: 1 },
})
