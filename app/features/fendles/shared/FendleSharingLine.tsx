import { FaceStack } from '@fendles/app/parts/sharing/FaceStack'
import { openPeople, openShareWindow } from '@fendles/app/parts/sharing/openSharing'
import { useFendleSharing } from '@fendles/app/parts/sharing/useFendleSharing'
import type { FendleId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { focusRingSpace } from '@fendles/design/motion/focusRingSpace'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = {
  id: FendleId
  name: string
  /** Whether there are also things on the fendle, such as events. Members see only its notes and their files. */
  hasThings?: boolean
}

/** Shows nothing if nobody else can see the fendle. */
export function FendleSharingLine({ id, name, hasThings }: Props) {
  const { secondary } = useTheme().color
  const line = useFendleSharing()(id)
  if (!line) return null
  const { kind, faces, spokenLabel } = line
  const words = line.words + (hasThings ? '. They see its notes and files, nothing else.' : '')
  const shared = { target: { kind: 'fendle', id }, name } as const
  return (
    <PlainPressable
      target="row"
      aria-label={words}
      onPress={() => (kind === 'with' ? openShareWindow(shared) : openPeople(shared))}
      testID="fendle-sharing-line"
      style={styles.line}
    >
      <FaceStack people={faces} spokenLabel={spokenLabel} />
      <AppText type="footnote" color={secondary} style={styles.text}>
        {words}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  line: {
    ...focusRingSpace,
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    // Keeps the usual distance between texts, although the touch area is taller.
    marginVertical: -space.s2,
  },
  text: { flex: 1 },
})
