import { Row } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'

type Props = {
  title: string
  detail: string
  selected: boolean
  disabled?: boolean
  last: boolean
  onPress(): void
}

export function SettingsRadioRow({ detail, selected, ...row }: Props) {
  const { ink, tertiary } = useTheme().color
  return (
    <Row
      {...row}
      lead={<RadioMark selected={selected} />}
      titleColor={row.disabled ? tertiary : ink}
      fact={detail}
      radio
      selected={selected}
      accessibilityLabel={`${row.title}. ${detail}`}
    />
  )
}

function RadioMark({ selected }: { selected: boolean }) {
  const { accent, tertiary } = useTheme().color
  return (
    <View style={[styles.ring, { borderColor: selected ? accent : tertiary }]}>
      {selected && <View style={[styles.dot, { backgroundColor: accent }]} />}
    </View>
  )
}

const styles = StyleSheet.create({
  ring: {
    width: 20,
    height: 20,
    borderWidth: 1.5,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: { width: 10, height: 10, borderRadius: 5 },
})
