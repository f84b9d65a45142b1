import { AppText } from '@fendles/design'
import { CaretLeftIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { StyleSheet, View } from 'react-native'
import { ViewerButton } from './ViewerButton'

type Props = {
  at: number
  count: number
  noun: 'file' | 'picture'
  onShow(index: number): void
}

export function ViewerSteps({ at, count, noun, onShow }: Props) {
  if (count < 2) return null
  return (
    <View style={styles.steps}>
      <ViewerButton
        label={`Previous ${noun}`}
        glyph={CaretLeftIcon}
        isDisabled={at === 0}
        onPress={() => onShow(at - 1)}
      />
      <AppText type="subhead" tabular testID="attachment-viewer-counter">
        {at + 1} of {count}
      </AppText>
      <ViewerButton
        label={`Next ${noun}`}
        glyph={CaretRightIcon}
        isDisabled={at === count - 1}
        onPress={() => onShow(at + 1)}
      />
    </View>
  )
}

const styles = StyleSheet.create({ steps: { flexDirection: 'row', alignItems: 'center' } })
