import { MAX_AVATARS } from '@fendles/core/sharing/describePresence'
import type { PersonFace } from '@fendles/core/sharing/people'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { Face, type FaceSize } from './Face'

type Props = {
  people: readonly PersonFace[]
  spokenLabel: string
  size?: FaceSize
  /** The colour of the number after the avatars. */
  color?: string
  /** The ids of people who are typing. */
  ringed?: ReadonlySet<string>
  /** How many people there are in addition to `people`. */
  more?: number
  testID?: string
}

export function FaceStack({ people, spokenLabel, size = 'sm', color, ringed, ...props }: Props) {
  const { secondary } = useTheme().color
  if (people.length === 0) return null
  const { testID = 'sharing-mark' } = props
  const more = props.more ?? people.length - MAX_AVATARS
  return (
    <View accessible role="img" aria-label={spokenLabel} testID={testID} style={styles.stack}>
      {people.slice(0, MAX_AVATARS).map((person, index) => (
        <View key={person.id} style={index > 0 && styles.overlapping}>
          <Face person={person} size={size} ringed={ringed?.has(person.id)} />
        </View>
      ))}
      {more > 0 && (
        <AppText type="caption" color={color ?? secondary} style={styles.more}>
          +{more}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  stack: { flexDirection: 'row', alignItems: 'center' },
  overlapping: { marginLeft: -6 },
  more: { marginLeft: space.s1 },
})
