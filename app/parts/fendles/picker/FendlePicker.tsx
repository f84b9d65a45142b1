import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import type { PlannedFiling } from '@fendles/client/reads/sharing/libraryChanges'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { type ThingKind, thingKinds } from '@fendles/core/things/thingKinds'
import { AppText, EmptyState } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { LIST_WINDOW_PROPS } from '@fendles/design/lists/listWindow'
import { SheetButtons } from '@fendles/design/sheets/SheetButtons'
import { SheetHeader } from '@fendles/design/sheets/SheetHeader'
import { useSheetTitleId } from '@fendles/design/sheets/sheetContexts'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { BottomSheetFlatList } from '@gorhom/bottom-sheet'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFendleSharing } from '../../sharing/useFendleSharing'
import { useFendleCounts, useFendleTree, useKindCountsByFendle } from '../fendleReads'
import { useFileableFendles, useOthersFendleCounts } from '../othersFendles'
import { CreateRow } from './CreateRow'
import { type Consequence, PickerConfirm } from './PickerConfirm'
import { PickerRow } from './PickerRow'
import { fendleToTake, nameToCreate } from './pickerRules'
import { SuggestedRow } from './SuggestedRow'
import { useFinishWhenChecked } from './useFinishWhenChecked'
import { useNewFendle } from './useNewFendle'
import { usePickerRows } from './usePickerRows'
import { usePlannedAccessLine, useReadPlannedAccess } from './usePlannedAccessLine'
import { useSuggestedFendles } from './useSuggestedFendles'

export type FendlePickerProps = {
  /** The notes to file, saved or not. Null if the fendles are for a thing or a filter. */
  noteIds: readonly NoteId[] | null
  currentIds: readonly FendleId[]
  mode: PickerMode
  /** If set, each fendle shows how many things of this kind it has instead of how many notes. */
  countedKind?: ThingKind
}

type PickerMode =
  /** Several fendles can be selected. */
  | {
      kind: 'choose'
      onDone(ids: FendleId[], removed: FendleId[]): void
      /** If several items are being filed, the fendles that only some of them are on. */
      partlyIds?: readonly FendleId[]
    }
  /**
   * A tap moves the notes to that fendle. With `confirm`, or if other people would gain or lose
   * access, the consequences and a "Move" button are shown first.
   */
  | {
      kind: 'move'
      /** The fendles the notes are removed from. With `onlyHere`, the notes stay on nested fendles. */
      leaving: readonly FendleScope[]
      onMove(id: FendleId): void
      confirm?(id: FendleId): Consequence
    }
  /** For items that are on at most one fendle. */
  | { kind: 'one'; onPick(id: FendleId | null): void }

type MoveMode = Extract<PickerMode, { kind: 'move' }>

export function FendlePicker({ noteIds, currentIds, mode, countedKind }: FendlePickerProps) {
  const { data: ownFendles } = useFendleTree()
  const tree = useFileableFendles({ areNotes: noteIds !== null })
  const sharingOf = useFendleSharing()
  const countOf = useCounts(countedKind)
  const suggestions = useSuggestedFendles(noteIds, currentIds)
  const { rows, query, setQuery, isSearching, toggleOpen } = usePickerRows(tree, currentIds)
  // Contains only what the person has changed here, because `currentIds` can change while the sheet is open.
  const [ticks, setTicks] = useState<ReadonlyMap<FendleId, boolean>>(new Map())
  /** The chosen fendle that hasn't been confirmed yet. */
  const [destination, setDestination] = useState<FendleId | null>(null)
  const titleId = useSheetTitleId()
  const multiple = mode.kind === 'choose'

  const newName = nameToCreate(ownFendles, query)

  const allIds = [...new Set([...currentIds, ...ticks.keys()])]
  const partlyIds = (mode.kind === 'choose' && mode.partlyIds) || []
  const isChosen = (id: FendleId) =>
    destination === null ? (ticks.get(id) ?? currentIds.includes(id)) : id === destination
  const removed = [...currentIds, ...partlyIds].filter((id) => ticks.get(id) === false)
  const planMove = (id: FendleId) =>
    mode.kind === 'move' && noteIds ? { noteIds, added: [id], leaving: mode.leaving } : null
  const readPlannedAccess = useReadPlannedAccess()
  function pick(id: FendleId): void {
    if (mode.kind === 'move') void move(id, mode)
    else if (mode.kind === 'one') mode.onPick(id)
    else setTicks((earlier) => new Map(earlier).set(id, !isChosen(id)))
  }
  async function move(id: FendleId, { confirm, onMove }: MoveMode): Promise<void> {
    const planned = planMove(id)
    const asksFirst =
      confirm !== undefined || (planned && (await readPlannedAccess(planned)) !== null)
    if (asksFirst) setDestination(id)
    else onMove(id)
  }
  const added = allIds.filter((id) => isChosen(id) && !currentIds.includes(id))
  function plannedFiling(): PlannedFiling | null {
    if (destination !== null) return planMove(destination)
    if (noteIds === null || ticks.size === 0) return null
    return { noteIds, added, leaving: removed.map((fendleId) => ({ fendleId, onlyHere: true })) }
  }
  const access = usePlannedAccessLine(plannedFiling())
  const plannedAccess = access ?? null
  const done = useFinishWhenChecked(access, () => {
    if (mode.kind === 'choose') mode.onDone(allIds.filter(isChosen), removed)
  })
  const newFendle = useNewFendle(pick)
  /** The Return key selects the best search result. If nothing was found, it creates the fendle. */
  function take(): void {
    const found = fendleToTake(tree, query)
    if (found === null && newName) void newFendle.create(newName)
    else if (found !== null && (!multiple || !isChosen(found))) pick(found)
  }
  const isPartly = (id: FendleId) => partlyIds.includes(id) && !ticks.has(id)
  const choice = (id: FendleId) => ({
    chosen: isPartly(id) ? ('some' as const) : isChosen(id),
    multiple,
    onPress: () => pick(id),
  })

  const isWaiting = suggestions === null && !isSearching
  const suggested = !isSearching && suggestions && suggestions.length > 0 && (
    <View>
      <SectionLabel label="Suggested" />
      {suggestions.map((suggestion) => (
        <SuggestedRow key={suggestion.id} suggestion={suggestion} {...choice(suggestion.id)} />
      ))}
      <SectionLabel label="All fendles" />
    </View>
  )
  return (
    <View style={styles.picker} testID="fendle-picker">
      <SheetHeader
        variant="editor"
        title={TITLES[mode.kind]}
        titleId={titleId}
        action={
          mode.kind === 'one' && currentIds.length > 0
            ? { label: 'No fendle', onPress: () => mode.onPick(null) }
            : undefined
        }
      />
      <View style={styles.search}>
        <SearchField
          value={query}
          onChangeText={setQuery}
          onSubmit={take}
          placeholder={SEARCH_WORDING}
          label={SEARCH_WORDING}
        />
      </View>
      <BottomSheetFlatList
        {...LIST_WINDOW_PROPS}
        data={isWaiting ? [] : rows}
        keyExtractor={({ fendle }) => fendle.id}
        renderItem={({ item: row }) => (
          <PickerRow
            row={row}
            count={countOf(row.fendle.id)}
            noun={countedKind && thingKinds[countedKind].wording.label.toLowerCase()}
            sharing={noteIds && sharingOf(row.fendle.id)}
            {...choice(row.fendle.id)}
            onToggleOpen={toggleOpen && (() => toggleOpen(row.fendle.id))}
          />
        )}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        ListHeaderComponent={suggested || undefined}
        ListEmptyComponent={isWaiting ? undefined : <NothingToPick isSearching={isSearching} />}
        // Creating a fendle doesn't clear the search, so that the person sees the new fendle with its checkmark.
        ListFooterComponent={newName ? <CreateRow name={newName} fendle={newFendle} /> : undefined}
      />
      {mode.kind === 'move' && destination !== null && (
        <>
          <PickerConfirm {...mode.confirm?.(destination)} accessChange={plannedAccess} />
          <SheetButtons
            sheetVariant="editor"
            buttons={[{ label: 'Move', onPress: () => mode.onMove(destination) }]}
          />
        </>
      )}
      {mode.kind === 'choose' && (
        <PickerConfirm
          body={
            mode.partlyIds && added.length > 0
              ? 'They keep the fendles they already have.'
              : undefined
          }
          accessChange={plannedAccess}
        />
      )}
      {mode.kind === 'choose' && (
        <SheetButtons
          sheetVariant="editor"
          buttons={[
            {
              label: 'Done',
              enabled: !newFendle.isCreating && !done.isWaiting,
              onPress: done.finish,
            },
          ]}
        />
      )}
    </View>
  )
}

/** The returned function gives null until the notes or things have been counted. */
function useCounts(kind: ThingKind | null = null): (id: FendleId) => number | null {
  const { data: notes } = useFendleCounts()
  const others = useOthersFendleCounts()
  const { data: things, isFetched } = useKindCountsByFendle(kind)
  if (kind === null) return (id) => notes.get(id) ?? others.get(id) ?? null
  return (id) => things.get(id) ?? (isFetched ? 0 : null)
}

const TITLES: Record<PickerMode['kind'], string> = {
  choose: 'Fendles',
  move: 'Move to',
  one: 'Fendle',
}
const SEARCH_WORDING = 'Search or create a fendle'

function NothingToPick({ isSearching }: { isSearching: boolean }) {
  const { secondary } = useTheme().color
  const { isFetched, isError, refetch } = useFendleTree()
  if (isError)
    return (
      <EmptyState
        glyph={FendlesIcon}
        headline="Couldn’t load"
        line="Nothing has been lost."
        action={{ label: 'Retry', onPress: refetch }}
      />
    )
  if (!isFetched) return null
  return (
    <AppText type="callout" color={secondary} style={styles.nothing}>
      {isSearching
        ? 'No fendles match that.'
        : 'No fendles yet. Type a name to make the first one.'}
    </AppText>
  )
}

const styles = StyleSheet.create({
  picker: { flex: 1 },
  search: { marginVertical: space.s2, marginHorizontal: grid.margin },
  list: { flex: 1 },
  nothing: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
