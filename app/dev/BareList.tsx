import { FlashList } from '@shopify/flash-list'
import { StyleSheet, Text, View } from 'react-native'

const rows = Array.from({ length: 50_000 }, (_, index) => `Row ${index + 1}`)

/** A long list with minimal rows, used as a baseline for measuring the app's own lists. */
export function BareList({ count = 5000 }: { count?: number }) {
  return (
    <FlashList
      testID="bare-list"
      data={rows.slice(0, count)}
      renderItem={({ item }) => (
        <View testID={item} style={styles.row}>
          <Text>{item}</Text>
        </View>
      )}
    />
  )
}

const styles = StyleSheet.create({ row: { height: 48, justifyContent: 'center' } })
