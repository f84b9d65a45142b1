import { AppText } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  text: string
  action: { label: string; disabled?: boolean; onPress(): void }
}

export function ImportResult({ text, action }: Props) {
  return (
    <View style={styles.column}>
      <AppText type="headline" role="status" style={styles.text}>
        {text}
      </AppText>
      <PrimaryButton {...action} />
    </View>
  )
}

const styles = StyleSheet.create({
  column: { gap: layout.sectionGap },
  text: { textAlign: 'center' },
})
