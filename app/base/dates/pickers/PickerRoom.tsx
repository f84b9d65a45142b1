import { type ReactNode, useState } from 'react'
import { View } from 'react-native'

/** Keeps the height of the tallest picker so far, so that the sheet doesn't jump. */
export function PickerRoom({ children }: { children: ReactNode }) {
  const [height, setHeight] = useState(0)
  return (
    <View
      style={{ minHeight: height }}
      onLayout={({ nativeEvent }) => setHeight(Math.max(height, nativeEvent.layout.height))}
    >
      {children}
    </View>
  )
}
