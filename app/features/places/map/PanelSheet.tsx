import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { type Height, useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { AppText } from '@fendles/design'
import { ClearIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { untouchable } from '@fendles/design/motion/untouchable'
import { PulledSheet } from '@fendles/design/sheets/PulledSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { type default as BottomSheet, BottomSheetScrollView } from '@gorhom/bottom-sheet'
import { createContext, type ReactNode, useContext, useEffect, useRef } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'

/** The open panel covers at most this share of the window, plus half of the tab bar. */
const MAX_WINDOW_SHARE = 0.36
/** In a low window, the open panel still shows about one row, even if that leaves no room for the map. */
const MIN_CONTENTS_HEIGHT = 64
/** The width of the panel in a wide window, where it is next to the tab bar. */
const MIN_WIDTH = 280
const MAX_WIDTH = 420

type Heading = {
  line: string
  isOpen: boolean
  onToggle(): void
  /** Closes the selected entry and returns to the normal contents. */
  onClose?(): void
}

type Props = Omit<Heading, 'onToggle'> & {
  onOpen(isOpen: boolean): void
  onHeight(height: number): void
  children: ReactNode
}

/** A panel at the lower edge of the map. While it is closed, only its heading is visible. */
export function PanelSheet({ line, isOpen, onOpen, onClose, onHeight, children }: Props) {
  const { bottom } = useFrameInsets()
  const window = useWindowDimensions()
  const { isBeside, width, left } = panelFrame(window.width)
  const heading = useHeight()
  const contents = useHeight()
  const sheetRef = useRef<BottomSheet>(null)
  const closedHeight = heading.height + bottom
  const maxHeight = Math.max(
    window.height * MAX_WINDOW_SHARE + bottom / 2,
    closedHeight + MIN_CONTENTS_HEIGHT,
  )
  const openHeight = Math.max(
    closedHeight + 1,
    Math.min(closedHeight + contents.height, Math.round(maxHeight)),
  )
  const snapIndex = isOpen ? 1 : 0
  const height = isOpen ? openHeight : closedHeight
  const coveredHeight = isBeside ? bottom : height
  useEffect(() => onHeight(coveredHeight), [onHeight, coveredHeight])
  useEffect(() => sheetRef.current?.snapToIndex(snapIndex), [snapIndex])
  return (
    <HeadingContext
      value={{ line, isOpen, onToggle: () => onOpen(!isOpen), onClose, measured: heading.props }}
    >
      <View style={styles.layer} testID="map-panel">
        <PulledSheet
          ref={sheetRef}
          index={snapIndex}
          snapPoints={[closedHeight, openHeight]}
          onMove={(next) => onOpen(next === 1)}
          handleComponent={PanelHeading}
          style={{ width, marginLeft: left }}
        >
          <BottomSheetScrollView
            // Hides the content of the closed panel, because part of it would be visible next to the tab bar.
            style={!isOpen && styles.unseen}
            contentContainerStyle={{ paddingBottom: bottom }}
          >
            <View {...(!isOpen && untouchable)} {...contents.props}>
              {children}
            </View>
          </BottomSheetScrollView>
        </PulledSheet>
      </View>
    </HeadingContext>
  )
}

/** In a wide window, the panel is next to the tab bar's column, so that the middle of the map stays free. */
function panelFrame(windowWidth: number) {
  const column = Math.min(windowWidth, screenColumn.maxWidth)
  const left = (windowWidth - column) / 2
  const room = left - 2 * layout.gutter
  return room < MIN_WIDTH
    ? { isBeside: false, width: column, left }
    : { isBeside: true, width: Math.min(room, MAX_WIDTH), left: layout.gutter }
}

/** The sheet renders the heading itself, without our props, so the heading reads them from this context. */
const HeadingContext = createContext<(Heading & { measured: Height['props'] }) | null>(null)

function PanelHeading() {
  const heading = useContext(HeadingContext)
  const { stone, secondary } = useTheme().color
  if (!heading) return null
  const { line, isOpen, onToggle, onClose, measured } = heading
  return (
    <View {...measured} style={styles.heading}>
      <PlainPressable
        target="still"
        aria-label={line}
        aria-expanded={isOpen}
        onPress={onToggle}
        style={styles.line}
        testID="map-panel-heading"
      >
        <View style={[styles.grabber, { backgroundColor: stone }]} />
        <AppText type="subhead" numberOfLines={1}>
          {line}
        </AppText>
      </PlainPressable>
      {onClose && (
        <PlainPressable
          target="glyph"
          aria-label="Back to this area"
          onPress={onClose}
          style={styles.close}
          testID="map-panel-close"
        >
          <ClearIcon size={icon.mark} color={secondary} />
        </PlainPressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  heading: { flexDirection: 'row', alignItems: 'center' },
  line: { flex: 1, paddingHorizontal: layout.gutter, paddingBottom: space.s3, gap: space.s2 },
  grabber: {
    alignSelf: 'center',
    marginTop: space.s2,
    width: size.grabberWidth,
    height: size.grabberHeight,
    borderRadius: size.grabberHeight / 2,
  },
  unseen: { opacity: 0 },
  close: { position: 'absolute', right: layout.gutter, bottom: space.s3 },
})
