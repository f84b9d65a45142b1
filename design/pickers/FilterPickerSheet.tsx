import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { SearchField } from '../controls/SearchField'
import { grid } from '../grid'
import { AppSheet } from '../sheets/AppSheet'
import { SheetShell } from '../sheets/SheetShell'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { AppText } from '../type/AppText'

type Props = {
  visible: boolean
  onClose(): void
  title: string
  backdropAccessibilityLabel: string
  showsSearch: boolean
  query: string
  onQueryChange(query: string): void
  searchPlaceholder: string
  noMatchLine?: string
  children: ReactNode
  testID?: string
}

export function FilterPickerSheet({ visible, onClose, title, children, ...props }: Props) {
  const { showsSearch, query, onQueryChange, searchPlaceholder, noMatchLine, testID } = props
  const { color } = useTheme()
  const search = showsSearch && (
    <View style={styles.search}>
      <SearchField
        value={query}
        onChangeText={onQueryChange}
        placeholder={searchPlaceholder}
        label={searchPlaceholder}
        testID={testID && `${testID}-search`}
      />
    </View>
  )
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      backdropAccessibilityLabel={props.backdropAccessibilityLabel}
    >
      <SheetShell variant="editor" title={title} pinned={search} testID={testID}>
        {children}
        {noMatchLine !== undefined && (
          <AppText type="callout" color={color.secondary} style={styles.noMatch}>
            {noMatchLine}
          </AppText>
        )}
      </SheetShell>
    </AppSheet>
  )
}

const styles = StyleSheet.create({
  search: { marginVertical: space.s2, marginHorizontal: grid.margin },
  noMatch: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
