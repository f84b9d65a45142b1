import { AppText } from '@fendles/design'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PeekRow } from '../kit/PeekRow'
import { ThingPicture } from './ThingPicture'
import { type ThingAction, thingActions } from './thingActions'
import { thingCardMenu } from './thingCardMenu'
import type { ThingView } from './thingView'

const COLUMNS = [0, 1, 2]

type Props = {
  views: readonly ThingView[]
  onAction(action: ThingAction, view: ThingView): void
}

export function CoverGrid({ views, onAction }: Props) {
  const rows = Array.from({ length: Math.ceil(views.length / COLUMNS.length) }, (_, row) =>
    views.slice(row * COLUMNS.length, (row + 1) * COLUMNS.length),
  )
  return (
    <View style={styles.grid}>
      {rows.map((row) => (
        <PeekRow key={row[0]?.thing.key}>
          <View style={styles.row}>
            {/* Without empty cells, the covers in the last row would be wider than the others. */}
            {COLUMNS.map((column) => {
              const view = row[column]
              return (
                <View key={view?.thing.key ?? column} style={styles.cell}>
                  {view && <Cover view={view} onAction={onAction} />}
                </View>
              )
            })}
          </View>
        </PeekRow>
      ))}
    </View>
  )
}

function Cover({ view, onAction }: Pick<Props, 'onAction'> & { view: ThingView }) {
  const { tap, menu } = thingActions(view)
  return (
    <HoldMenu label={view.spokenLabel} actions={() => thingCardMenu(view, menu, onAction)}>
      <CoverButton view={view} onPress={tap ? () => onAction(tap, view) : undefined} />
    </HoldMenu>
  )
}

function CoverButton({ view, onPress }: { view: ThingView; onPress?(): void }) {
  const { secondary } = useTheme().color
  const { thing, title, line, spokenLabel } = view
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="row"
      onPress={onPress}
      aria-label={spokenLabel}
      testID={`thing-${thing.key}`}
      style={styles.text}
    >
      <ThingPicture view={view} style={styles.cover} />
      <AppText type="footnote" numberOfLines={2}>
        {title}
      </AppText>
      {(line.lead ?? line.text) && (
        <AppText type="caption" color={secondary} numberOfLines={2}>
          {line.lead ?? line.text}
        </AppText>
      )}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  grid: { gap: space.s4, padding: layout.cardPadding },
  row: { flexDirection: 'row', gap: layout.gridGap },
  cell: { flex: 1 },
  text: { gap: space.s1 },
  cover: { width: '100%', aspectRatio: 2 / 3 },
})
