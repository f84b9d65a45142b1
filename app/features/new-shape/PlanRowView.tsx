import type { NoteId } from '@fendles/core/ids/recordId'
import type { OldFendleRow } from '@fendles/core/librarian/oldFendlesEstimate'
import { newShape } from '@fendles/core/wording/newShape'
import { AppText } from '@fendles/design'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { grid } from '@fendles/design/grid'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openNote } from '../../base/frame/navigation/openNote'
import { type PlanRow, UNFILED_KEY } from './planRows'
import { TreeLine } from './TreeLine'

type Props = {
  row: PlanRow
  /** Deleted notes are missing. */
  titles: ReadonlyMap<NoteId, string>
  /** The fendles have been created, so each row can open its fendle. */
  isUsed: boolean
  /** Whether notes that don't fit anywhere are removed from their fendles. Null once that has been decided. */
  unfile: boolean | null
  onUnfile(unfile: boolean): void
  /** Folds or unfolds a fendle's children. */
  onFold(key: string): void
  /** Shows or hides the notes of a fendle, the unfiled notes, or the list of old fendles. */
  onOpen(key: string): void
}

export function PlanRowView({ row, titles, isUsed, ...props }: Props) {
  const { onFold, onOpen } = props
  switch (row.kind) {
    case 'section':
      return (
        <View style={styles.section}>
          <SectionLabel label={row.title} allowWrap />
        </View>
      )
    case 'fendle': {
      const { node, isOpen } = row
      const { id, name, level, total, description, exists, childIds } = node
      const arrivingWording = isUsed ? newShape.arrived : newShape.arriving
      const toggle = () => (childIds.length > 0 ? onFold(id) : onOpen(id))
      const canOpen = childIds.length > 0 || node.own > 0
      return (
        <TreeLine
          level={level}
          title={name}
          titleStyle={level === 0 ? 'headline' : 'subhead'}
          fact={description}
          meta={exists ? arrivingWording(total) : newShape.newRowMeta(total)}
          isOpen={isUsed || !canOpen ? undefined : isOpen}
          onPress={isUsed ? () => openFendle(id) : canOpen ? toggle : undefined}
          testID="plan-fendle"
        />
      )
    }
    case 'own': {
      const { id, level, own, total, exists } = row.node
      const title = exists ? newShape.arrivingOnItself(own) : newShape.prose.stay(own, total)
      const open = () => onOpen(id)
      return (
        <TreeLine
          level={level + 1}
          title={title}
          titleStyle="footnote"
          isOpen={row.isOpen}
          onPress={open}
        />
      )
    }
    case 'note': {
      const title = titles.get(row.noteId)
      if (title === undefined) return null
      return (
        <TreeLine
          level={row.level + 1}
          title={title}
          titleStyle="callout"
          accessibilityLabel={`Open note: ${title}`}
          onPress={() => openNote(row.noteId)}
        />
      )
    }
    case 'text':
      return <Words text={row.text} />
    case 'unfiled':
      return <UnfiledGroup {...row} {...props} isUsed={isUsed} />
    case 'old_fendles':
      return (
        <TreeLine level={0} title={row.title} isOpen={row.isOpen} onPress={() => onOpen(row.key)} />
      )
    case 'old_fendle':
      return <TreeLine level={1} title={row.row.path} meta={oldFendleMeta(row.row)} />
    case 'failure':
      return <TreeLine level={0} title={row.line.name} fact={row.line.why} />
  }
}

function oldFendleMeta({ removed, leaving, size }: OldFendleRow): string {
  return removed ? 'Removed' : newShape.oldLeave(leaving, size)
}

function Words({ text }: { text: string }) {
  const { secondary } = useTheme().color
  return (
    <AppText type="footnote" color={secondary} style={styles.text}>
      {text}
    </AppText>
  )
}

type UnfiledProps = Pick<Props, 'unfile' | 'onUnfile' | 'onOpen'> & {
  count: number
  isOpen: boolean
  isUsed: boolean
}

function UnfiledGroup({ count, isOpen, isUsed, unfile, onUnfile, onOpen }: UnfiledProps) {
  return (
    <View style={styles.unfiled}>
      <View style={styles.head}>
        <View style={styles.line}>
          <TreeLine
            level={0}
            title={newShape.unfiledHeading(count)}
            fact={isUsed ? null : newShape.prose.unfiledStay(count, unfile ?? true)}
            isOpen={isOpen}
            onPress={() => onOpen(UNFILED_KEY)}
            testID="plan-unfiled"
          />
        </View>
        {unfile !== null && (
          <SettingsSwitch
            value={unfile}
            onValueChange={onUnfile}
            accessibilityLabel={newShape.unfiledSwitch}
            testID="plan-unfile"
          />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // The label already includes the screen's margin.
  section: { marginTop: space.s4, marginLeft: -grid.margin },
  text: { paddingVertical: space.s3 },
  unfiled: { marginTop: space.s5 },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  line: { flex: 1 },
})
