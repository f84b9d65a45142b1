import type { PersonFace } from '@fendles/core/sharing/people'
import { AppText, Row } from '@fendles/design'
import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { Face } from './Face'

type Props = {
  face: PersonFace
  name: string
  sub?: string | null
  role?: string
  isTyping?: boolean
  last: boolean
  /** Opens the menu for changing what the person may do. */
  onPress?(): void
}

export function PersonLine({ face, name, sub, role, isTyping, last, onPress }: Props) {
  const { secondary, accent } = useTheme().color
  const color = onPress ? accent : secondary
  return (
    <Row
      lead={<Face person={face} ringed={isTyping} />}
      title={name}
      wholeTitle
      fact={sub ?? undefined}
      trailingSlot={
        role !== undefined && (
          <View style={styles.role}>
            <AppText type="footnote" color={color}>
              {role}
            </AppText>
            {onPress && <CaretDownIcon color={color} size={icon.caret} />}
          </View>
        )
      }
      last={last}
      onPress={onPress}
      testID="person-line"
    />
  )
}

const styles = StyleSheet.create({
  role: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
})
