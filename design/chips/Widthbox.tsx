import type { ReactNode } from 'react'
import { View } from 'react-native'

/** Keeps its content from growing wider than `maxWidth`, where one is given. */
export function Widthbox({ maxWidth, children }: { maxWidth?: number; children: ReactNode }) {
  return maxWidth === undefined ? children : <View style={{ maxWidth }}>{children}</View>
}
