import { SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import type { DayThing } from '../calendarDays'
import type { Mark } from './dayMark'
import { barPaint, thingPaint } from './thingColours'

type Props = {
  thing: DayThing | Mark
  isBar?: boolean
  breath: Breath
  style: StyleProp<ViewStyle>
  testID?: string
  children?: ReactNode
}

/** The background of an event or task in the calendar. */
export function ThingShape({ thing, isBar = false, breath, style, testID, children }: Props) {
  const { fill, edge, isDashed } = (isBar ? barPaint : thingPaint)(useTheme(), thing)
  if (thing === 'waiting') {
    return <SkeletonShape breath={breath} width={0} style={[styles.fit, style]} testID={testID} />
  }
  return (
    <View
      testID={testID}
      style={[
        { backgroundColor: fill },
        edge !== undefined && { borderWidth: 1, borderColor: edge },
        isDashed && styles.dashed,
        style,
      ]}
    >
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  dashed: { borderStyle: 'dashed' },
  /** As wide as the available space. */
  fit: { width: 'auto' },
})
