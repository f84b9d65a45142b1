import { HeaderControl } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'

type Props = { text: string; onChange(text: string): void; onSubmit(): void }

export function SearchHead({ text, onChange, onSubmit }: Props) {
  return (
    <View style={styles.row}>
      <HeaderControl
        glyph={CaretLeftIcon}
        label="Back"
        onPress={() => leaveScreen('/')}
        testID="search-back"
      />
      <View style={styles.field}>
        <SearchField
          autoFocus
          value={text}
          onChangeText={onChange}
          onSubmit={onSubmit}
          testID="search-field"
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  field: { flex: 1 },
})
