import { type FendleSort, fendleSorts } from '@fendles/app/parts/fendles/fendleSorts'
import { AppText } from '@fendles/design'
import { SortControl } from '@fendles/design/chips/SortControl'
import { CaretDownIcon, CaretLeftIcon, PageSourceIcon } from '@fendles/design/glyphs/icons'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { families, trackingPx } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

type Step = { id: string; name: string }

type Props = {
  /** From the top level down to the fendle whose children are shown. Empty at the top level. */
  path: readonly Step[]
  sort: FendleSort
  onBack(): void
  onReturn(parentId: string | null): void
  onOpenContents(id: string): void
  onOpenSort(): void
}

const TOP_LABEL = 'All fendles'

export function LocationRow({ path, sort, onOpenSort, ...actions }: Props) {
  const { secondary } = useTheme().color
  const current = path.at(-1)
  return (
    <View style={styles.row}>
      {current ? (
        <Location {...actions} path={path} current={current} />
      ) : (
        <AppText type="footnote" color={secondary} style={styles.title}>
          {TOP_LABEL}
        </AppText>
      )}
      <View style={current ? styles.sortBesideName : styles.sort}>
        <SortControl
          label={fendleSorts[sort]}
          isDefault={sort === 'mine'}
          onPress={onOpenSort}
          testID="browser-sort"
        />
      </View>
    </View>
  )
}

type LocationProps = Omit<Props, 'sort' | 'onOpenSort'> & { current: Step }

function Location({ path, current, onBack, onReturn, onOpenContents }: LocationProps) {
  const { ink, secondary } = useTheme().color
  const chooseLevel = () => {
    const above = [null, ...path.slice(0, -1).map(({ id }) => id)]
    const names = [TOP_LABEL, ...path.slice(0, -1).map(({ name }) => name)]
    const menu = {
      title: 'Go up to',
      options: [...names, 'Cancel'],
      cancelButtonIndex: names.length,
    }
    showChoiceMenu(menu, (chosen) => {
      const level = chosen === undefined ? undefined : above[chosen]
      if (level !== undefined) onReturn(level)
    })
  }
  return (
    <>
      <PlainPressable
        target="glyph"
        aria-label="Back"
        onPress={onBack}
        testID="browser-back"
        style={styles.back}
      >
        <CaretLeftIcon color={ink} size={icon.row} />
      </PlainPressable>
      <PlainPressable
        target="glyph"
        aria-label={`${current.name}, go up to another level`}
        onPress={chooseLevel}
        testID="browser-location"
        style={styles.location}
      >
        <AppText numberOfLines={1} style={[styles.name, { color: ink }]}>
          {current.name}
        </AppText>
        {/* Wrapped in a view, because browsers would shrink the icon together with the name. */}
        <View>
          <CaretDownIcon color={secondary} size={icon.caret} />
        </View>
      </PlainPressable>
      <PlainPressable
        target="glyph"
        aria-label={`Open ${current.name}`}
        onPress={() => onOpenContents(current.id)}
        testID="browser-contents"
        style={styles.contents}
      >
        <PageSourceIcon color={secondary} size={icon.row} />
      </PlainPressable>
    </>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 44,
    gap: space.s2,
    paddingHorizontal: layout.gutter,
  },
  title: { flex: 1 },
  // The sort order keeps its width. A long name is cut off instead.
  sortBesideName: { flexShrink: 0, maxWidth: '40%' },
  sort: { flexShrink: 0, maxWidth: '60%' },
  back: { minHeight: 44, justifyContent: 'center', marginLeft: -space.s1 },
  location: {
    flexShrink: 1,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
  },
  name: {
    fontFamily: families.chivoMedium,
    fontSize: 22,
    lineHeight: 28,
    letterSpacing: trackingPx(22),
    flexShrink: 1,
  },
  contents: { minHeight: 44, justifyContent: 'center', marginRight: 'auto' },
})
