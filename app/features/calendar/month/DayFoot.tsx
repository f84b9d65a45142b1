import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import type { DayRest } from './dayMark'
import { PillText } from './PillText'
import { ThingShape } from './ThingShape'

type Props = { rest: DayRest; breath: Breath }

export function DayFoot({ rest: { more, mark, top }, breath }: Props) {
  const { tertiary } = useTheme().color
  if (more === 0 && mark === null) return null
  const count = `+${more}`
  return (
    <View style={[styles.foot, { top }]}>
      {more > 0 && <PillText color={tertiary}>{count}</PillText>}
      {mark && (
        <View style={styles.mark}>
          <ThingShape thing={mark} breath={breath} style={styles.shape} />
        </View>
      )}
    </View>
  )
}

const MARK = { width: 14, height: 5 }

const styles = StyleSheet.create({
  foot: {
    position: 'absolute',
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
  },
  mark: MARK,
  shape: { height: MARK.height, borderRadius: MARK.height / 2 },
})
