import { AppText } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  label: string
  query: string
  onChange(query: string): void
  onCancel(): void
}

export function BrowserSearch({ label, query, onChange, onCancel }: Props) {
  return (
    <View style={styles.row}>
      <View style={styles.field}>
        <SearchField
          autoFocus={query === ''}
          value={query}
          onChangeText={onChange}
          label={label}
          placeholder={label}
          testID="browser-search"
        />
      </View>
      <PlainPressable
        target="glyph"
        onPress={onCancel}
        testID="browser-search-cancel"
        style={styles.cancel}
      >
        <AppText type="callout">Cancel</AppText>
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
  },
  field: { flex: 1 },
  cancel: { minHeight: 44, justifyContent: 'center' },
})
