import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = { column: number; isFaint: boolean; children: ReactNode }

/** Days of neighbouring months are faint. */
export function DayColumn({ column, isFaint, children }: Props) {
  return (
    <View style={[styles.column, columnPlace(column, column), isFaint && styles.faint]}>
      {children}
    </View>
  )
}

export function columnPlace(from: number, to: number) {
  return { left: `${(from / 7) * 100}%`, width: `${((to - from + 1) / 7) * 100}%` } as const
}

export const FAINT = 0.35

const styles = StyleSheet.create({
  column: { position: 'absolute', top: 0, bottom: 0 },
  faint: { opacity: FAINT },
})
