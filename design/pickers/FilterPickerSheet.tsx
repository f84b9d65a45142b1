import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { SearchField } from '../controls/SearchField'
import { grid } from '../grid'
import { AppSheet } from '../sheets/AppSheet'
import { FENDLE_SHEET_BOTTOM_PAD, FENDLE_SHEET_TOP_CHROME } from '../sheets/fendleSheetGeometry'
import { SheetEyebrowHeader } from '../sheets/SheetEyebrowHeader'
import { SheetScrollRegion } from '../sheets/SheetScrollRegion'
import { SheetSurface } from '../sheets/SheetSurface'
import { SHEET_MAX_HEIGHT } from '../sheets/sheetChrome'
import { SHEET_TOP_GAP } from '../sheets/sheetRules'
import { useV2Theme } from '../theme/useV2Theme'
import { useFontScale } from '../type/fontScale'
import { V2Text } from '../type/V2Text'
import { fendlePickerSheetHeight, pickerRowHeight } from './pickerLayout'

const SEARCH_FIELD_HEIGHT = 44
const SEARCH_FIELD_MARGIN = 8

type Props = {
  visible: boolean
  onClose(): void
  title: string
  backdropAccessibilityLabel: string
  showsSearch: boolean
  query: string
  onQueryChange(query: string): void
  searchPlaceholder: string
  /** How many rows `children` holds. */
  rowCount: number
  /** Says that the search found nothing. */
  noMatchLine: string
  children: ReactNode
  testID?: string
}

/** The sheet in which one of many fendles or values is picked as a filter. */
export function FilterPickerSheet({ visible, onClose, title, children, ...props }: Props) {
  const { showsSearch, query, onQueryChange, searchPlaceholder, rowCount, testID } = props
  const theme = useV2Theme()
  const window = useWindowDimensions()
  const insets = useSafeAreaInsets()
  const rowHeight = pickerRowHeight(useFontScale())
  const searchHeight = SEARCH_FIELD_HEIGHT + SEARCH_FIELD_MARGIN
  const layout = {
    topChrome: FENDLE_SHEET_TOP_CHROME,
    showsSearch,
    searchHeight,
    rowCount,
    rowHeight,
    bottomPad: FENDLE_SHEET_BOTTOM_PAD,
    bottomInset: insets.bottom,
  }
  const maxHeight = Math.min(SHEET_MAX_HEIGHT, window.height - insets.top - SHEET_TOP_GAP)
  const height = fendlePickerSheetHeight({ ...layout, maxHeight })
  const wholeHeight = fendlePickerSheetHeight({ ...layout, maxHeight: Number.MAX_VALUE })

  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      hideHandle
      backdropAccessibilityLabel={props.backdropAccessibilityLabel}
    >
      <SheetSurface height={height} testID={testID}>
        <SheetEyebrowHeader title={title} />
        {showsSearch && (
          <View style={styles.search}>
            <SearchField
              theme={theme}
              value={query}
              onChangeText={onQueryChange}
              placeholder={searchPlaceholder}
              label={searchPlaceholder}
              testID={testID && `${testID}-search`}
            />
          </View>
        )}
        <SheetScrollRegion
          scrolls={wholeHeight > height}
          style={styles.rows}
          contentStyle={styles.endSpace}
        >
          {children}
          {rowCount === 0 && (
            <View style={[styles.noMatch, { minHeight: rowHeight }]}>
              <V2Text style="callout" color={theme.color.secondary}>
                {props.noMatchLine}
              </V2Text>
            </View>
          )}
        </SheetScrollRegion>
        <View style={{ height: insets.bottom }} />
      </SheetSurface>
    </AppSheet>
  )
}

const styles = StyleSheet.create({
  search: {
    height: SEARCH_FIELD_HEIGHT,
    marginBottom: SEARCH_FIELD_MARGIN,
    marginHorizontal: grid.margin,
    justifyContent: 'flex-end',
  },
  rows: { flex: 1 },
  endSpace: { paddingBottom: FENDLE_SHEET_BOTTOM_PAD },
  noMatch: { justifyContent: 'center', paddingHorizontal: grid.margin },
})
