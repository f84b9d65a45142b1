import { type ReactNode, useState } from 'react'
import { View } from 'react-native'

/** Holds one picker after the other, as high as the highest so far: else its sheet would jump. */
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
