import { moveColourLine } from '@fendles/core/fendles/colourWording'
import { buildFendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { NonFendleRow } from '@fendles/design/pickers/NonFendleRow'
import { moveFendleFooterState } from '@fendles/design/sheets/footerStates'
import { SheetButtons } from '@fendles/design/sheets/SheetButtons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useFendleSharing } from '../../sharing/useFendleSharing'
import { type Fendle, useFendleCounts, useFendleTree } from '../fendleReads'
import { FendlePickerSheet, type PickerSheetProps } from '../picker/FendlePickerSheet'
import { FendleTreePicker } from '../picker/FendleTreePicker'
import { usePickerRows } from '../picker/usePickerRows'
import { TOP_LEVEL_LABEL } from './parentPath'

type Props = {
  /** Null for a fendle that doesn't exist yet. */
  fendle: Fendle | null
  /** Null for the top level. */
  parentId: FendleId | null
  onChoose(parentId: FendleId | null): void
}

export function FendleParentSheet({ visible, onClose, ...choice }: Props & PickerSheetProps) {
  return (
    <FendlePickerSheet visible={visible} onClose={onClose}>
      <ParentPicker {...choice} />
    </FendlePickerSheet>
  )
}

function ParentPicker({ fendle, parentId, onChoose }: Props) {
  const { secondary } = useTheme().color
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const sharingOf = useFendleSharing()
  const [chosenId, setChosenId] = useState(parentId)

  // A fendle can't be moved into itself.
  const excludedIds = fendle ? subtreeIds(tree, fendle.id) : new Set<string>()
  const possibleParents = buildFendleTree(
    [...tree.byId.values()].filter(({ id }) => !excludedIds.has(id)),
  )
  const search = usePickerRows(possibleParents, parentId === null ? [] : [parentId])
  const colourLine = fendle && moveColourLine(tree, { fendleId: fendle.id, parentId: chosenId })
  const { label, enabled } = moveFendleFooterState(chosenId, parentId)
  return (
    <FendleTreePicker
      title={fendle ? `Move ${fendle.name}` : 'Place'}
      search={search}
      searchLabel="Find a fendle"
      rowProps={(id) => ({
        count: counts.get(id) ?? null,
        sharing: sharingOf(id),
        chosen: id === chosenId,
        multiple: false,
        onPress: () => setChosenId(id),
      })}
      above={
        search.isSearching ? undefined : (
          <NonFendleRow
            label={TOP_LEVEL_LABEL}
            selected={chosenId === null}
            onPress={() => setChosenId(null)}
          />
        )
      }
      empty={
        search.isSearching ? (
          <AppText type="callout" color={secondary} style={styles.line}>
            No fendles match that.
          </AppText>
        ) : undefined
      }
      testID="fendle-place"
    >
      {colourLine && (
        <AppText type="footnote" color={secondary} aria-live="polite" style={styles.line}>
          {colourLine}
        </AppText>
      )}
      <SheetButtons
        sheetVariant="editor"
        buttons={[{ label: fendle ? label : 'Choose', enabled, onPress: () => onChoose(chosenId) }]}
      />
    </FendleTreePicker>
  )
}

const styles = StyleSheet.create({
  line: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
