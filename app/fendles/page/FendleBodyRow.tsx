import type { RecentNote } from '@fendles/client/reads/recentNotes'
import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { NoteRow } from '../../notes/NoteRow'
import { recentCardMeta, recentCardView } from '../../notes/recentCard'
import { TaskRow } from '../../tasks/TaskRow'
import type { BodyItem, FendleLens } from './fendleBody'
import { NoteBlock } from './NoteBlock'
import type { FendleView } from './useFendleView'

type Props = {
  item: BodyItem
  view: FendleView
  now: Date
  tz: string
  onLens(lens: FendleLens): void
}

/** One line of a fendle's page: a note, a task, or what stands between them. */
export function FendleBodyRow({ item, view, now, tz, onLens }: Props) {
  switch (item.kind) {
    case 'label':
      return (
        <AppText type="headline" role="heading" aria-level={2} style={styles.label}>
          {item.label}
        </AppText>
      )
    case 'task':
      return view === 'list' ? <TaskRow entry={item.entry} /> : <TaskBlock entry={item.entry} />
    case 'note':
      return view === 'list' ? (
        <NoteLine note={item.note} now={now} tz={tz} />
      ) : (
        <SelectableRow id={item.note.id} label={recentCardView(item.note, now, tz).title} overlay>
          <NoteBlock note={item.note} now={now} tz={tz} />
        </SelectableRow>
      )
    case 'door':
      return <Door label={item.label} onPress={() => onLens(item.lens)} />
  }
}

function TaskBlock({ entry }: Pick<Extract<BodyItem, { kind: 'task' }>, 'entry'>) {
  return (
    <View style={[styles.taskBlock, cardSurface(useTheme())]}>
      <TaskRow entry={entry} last />
    </View>
  )
}

/** Here all notes have the fendle's colour, so the row doesn't show it. */
function NoteLine({ note, now, tz }: { note: RecentNote } & Pick<Props, 'now' | 'tz'>) {
  return (
    <View style={styles.toTheEdges}>
      <NoteRow id={note.id} words={note} meta={recentCardMeta(note, now, tz)} />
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

const styles = StyleSheet.create({
  label: { paddingTop: space.s3, paddingBottom: space.s2 },
  taskBlock: { marginBottom: space.s2, paddingHorizontal: space.s4, borderRadius: radius.lg },
  toTheEdges: { marginHorizontal: -layout.gutter },
  door: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
  },
})
