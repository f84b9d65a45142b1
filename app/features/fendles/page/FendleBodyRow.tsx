import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { NoteRow } from '@fendles/app/parts/notes/NoteRow'
import { recentCardMarks, recentCardView } from '@fendles/app/parts/notes/recentCard'
import { TaskRow } from '@fendles/app/parts/tasks/TaskRow'
import type { PlaceOnFendle } from '@fendles/client/reads/fendles/fendlePage'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { CaretRightIcon, PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { focusRingSpace } from '@fendles/design/motion/focusRingSpace'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { NamedRow } from '@fendles/design/rows/NamedRow'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { BodyItem, FendleLens } from './bodyItems'
import { NoteBlock } from './NoteBlock'
import { type NoteMetaContext, pageNoteMeta } from './pageNoteMeta'
import type { FendleView } from './useFendleView'
import { withoutPicturedKinds } from './withoutPicturedKinds'

type Props = {
  item: BodyItem
  view: FendleView
  metaContext: NoteMetaContext
  onLens(lens: FendleLens): void
}

export function FendleBodyRow({ item, view, metaContext, onLens }: Props) {
  switch (item.kind) {
    case 'label':
      return (
        <AppText type="headline" role="heading" aria-level={2} style={styles.label}>
          {item.label}
        </AppText>
      )
    case 'task':
      return view === 'list' ? (
        <TaskRow entry={item.entry} />
      ) : (
        <Block>
          <TaskRow entry={item.entry} last />
        </Block>
      )
    case 'place':
      return view === 'list' ? (
        <PlaceRow place={item.place} />
      ) : (
        <Block>
          <PlaceRow place={item.place} last />
        </Block>
      )
    case 'note':
      return view === 'list' ? (
        <NoteLine note={item.note} metaContext={metaContext} />
      ) : (
        <SelectableRow
          id={item.note.id}
          label={recentCardView(item.note, metaContext.now, metaContext.zone).title}
          overlay
        >
          <NoteBlock note={item.note} metaContext={metaContext} />
        </SelectableRow>
      )
    case 'door':
      return <Door label={item.label} onPress={() => onLens(item.lens)} />
  }
}

function Block({ children }: { children: ReactNode }) {
  return (
    <View style={[styles.block, cardSurface(useTheme())]}>
      {/* The background of a selected row is clipped to the rounded corners. */}
      <View style={styles.inBlock}>{children}</View>
    </View>
  )
}

/** Doesn't show the fendle's colour, because it is the same for all notes on the page. */
function NoteLine({ note, metaContext }: { note: RecentNote; metaContext: NoteMetaContext }) {
  return (
    <View style={styles.noteLine}>
      <NoteRow
        id={note.id}
        note={note}
        meta={pageNoteMeta(note, metaContext)}
        {...recentCardMarks(withoutPicturedKinds(note))}
        covers={note.covers}
      />
    </View>
  )
}

function Door({ label, onPress }: { label: string; onPress(): void }) {
  const { ink, secondary } = useTheme().color
  return (
    <PlainPressable target="row" onPress={onPress} style={styles.door}>
      <AppText type="subhead" color={ink}>
        {label}
      </AppText>
      <CaretRightIcon color={secondary} size={icon.caret} />
    </PlainPressable>
  )
}

type PlaceRowProps = { place: PlaceOnFendle; last?: boolean }

function PlaceRow({ place: { id, name, address, notes }, last }: PlaceRowProps) {
  return (
    <NamedRow
      glyph={PlacesKindIcon}
      name={name}
      about={address ?? count(notes, 'note')}
      onPress={() => openThing({ thingId: id, kind: 'place' })}
      last={last}
    />
  )
}

const styles = StyleSheet.create({
  label: { paddingTop: space.s5, paddingBottom: space.s2 },
  block: { marginBottom: space.s2, borderRadius: radius.lg },
  inBlock: { paddingHorizontal: space.s4, borderRadius: radius.lg, overflow: 'hidden' },
  // Note rows already include the margins.
  noteLine: { marginHorizontal: -grid.margin },
  door: {
    ...focusRingSpace,
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
  },
})
