import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { space } from '@fendles/design/tokens'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

type ClampedProps = { text: string; lines: number; type?: TextStyleName }

export function ClampedProse({ text, lines, type = 'callout' }: ClampedProps) {
  const [isOpen, setIsOpen] = useState(false)
  const [height, setHeight] = useState(0)
  const [wholeHeight, setWholeHeight] = useState(0)
  const isCut = height > 0 && wholeHeight > height + 1
  return (
    <View style={[documentStyles.margins, styles.prose]}>
      <AppText
        type={type}
        numberOfLines={isOpen ? undefined : lines}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      >
        {text}
      </AppText>
      {!isOpen && (
        // Lays out the full text invisibly, to find out whether anything is hidden.
        <View aria-hidden style={styles.measure}>
          <AppText
            type={type}
            onLayout={({ nativeEvent }) => setWholeHeight(nativeEvent.layout.height)}
          >
            {text}
          </AppText>
        </View>
      )}
      {!isOpen && isCut && (
        <TextButton
          label="more"
          accessibilityLabel="Read more"
          inset={false}
          onPress={() => setIsOpen(true)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  prose: { gap: space.s1 },
  measure: {
    position: 'absolute',
    left: 0,
    right: 0,
    opacity: 0,
    pointerEvents: 'none',
    // Without this, copying the page would include the text twice.
    userSelect: 'none',
  },
})
