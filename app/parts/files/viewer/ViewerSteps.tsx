import { AppText } from '@fendles/design'
import { CaretLeftIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { StyleSheet, View } from 'react-native'
import { ViewerButton } from './ViewerButton'

type Props = {
  index: number
  count: number
  noun: 'file' | 'picture'
  onShow(index: number): void
}

export function ViewerSteps({ index, count, noun, onShow }: Props) {
  if (count < 2) return null
  return (
    <View style={styles.steps}>
      <ViewerButton
        label={`Previous ${noun}`}
        glyph={CaretLeftIcon}
        isDisabled={index === 0}
        onPress={() => onShow(index - 1)}
      />
      <AppText type="subhead" tabular testID="attachment-viewer-counter">
        {index + 1} of {count}
      </AppText>
      <ViewerButton
        label={`Next ${noun}`}
        glyph={CaretRightIcon}
        isDisabled={index === count - 1}
        onPress={() => onShow(index + 1)}
      />
    </View>
  )
}

const styles = StyleSheet.create({ steps: { flexDirection: 'row', alignItems: 'center' } })
