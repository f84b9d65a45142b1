import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type BrowserFace, browserFaces } from './browserState'

type Props = { face: BrowserFace; onChoose(face: BrowserFace): void }

/** The screen's title and a switch between the fendle tree and the library. */
export function BrowserFaces({ face, onChoose }: Props) {
  const { tertiary } = useTheme().color
  return (
    <View style={styles.names}>
      {(Object.keys(browserFaces) as BrowserFace[]).map((option) =>
        option === face ? (
          <AppText key={option} type="largeTitle" role="heading" aria-level={1}>
            {browserFaces[option]}
          </AppText>
        ) : (
          <PlainPressable
            key={option}
            target="glyph"
            aria-label={`Show ${browserFaces[option].toLowerCase()}`}
            onPress={() => onChoose(option)}
            testID={`browser-face-${option}`}
          >
            <AppText type="largeTitle" color={tertiary}>
              {browserFaces[option]}
            </AppText>
          </PlainPressable>
        ),
      )}
    </View>
  )
}

// With large text, the two names are shown one below the other.
const styles = StyleSheet.create({
  names: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s4 },
})
