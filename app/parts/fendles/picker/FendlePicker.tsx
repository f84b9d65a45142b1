import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { type ThingKind, thingKinds } from '@fendles/core/things/thingKinds'
import { AppText, EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { grid } from '@fendles/design/grid'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFendleSharing } from '../../sharing/useFendleSharing'
import { useFendleCounts, useFendleTree, useKindCountsByFendle } from '../fendleReads'
import { useFileableFendles, useOthersFendleCounts } from '../othersFendles'
import { CreateRow } from './CreateRow'
import { FendleTreePicker } from './FendleTreePicker'
import { fendleToTake, nameToCreate } from './pickerRules'
import { SuggestedRow } from './SuggestedRow'
import type { FendleCreator } from './useNewFendle'
import { usePickerRows } from './usePickerRows'
import { useSuggestedFendles } from './useSuggestedFendles'

type Props = {
  title: string
  action?: { label: string; onPress(): void }
  /** The notes to file, saved or not. Null if the fendles are for a thing or a filter. */
  noteIds: readonly NoteId[] | null
  /** If set, each fendle shows how many things of this kind it has instead of how many notes. */
  countedKind?: ThingKind
  currentIds: readonly FendleId[]
  /** If several items are being filed, the fendles that only some of them are on. */
  partlyIds?: readonly FendleId[]
  /** Whether several fendles can be selected. */
  multiple?: boolean
  /** "some": this fendle is in `partlyIds`, and the person hasn't changed that. */
  chosen(id: FendleId): boolean | 'some'
  onPick(id: FendleId): void
  newFendle: FendleCreator
  /** What the choice means, and the buttons. */
  children?: ReactNode
}

/** The list in all sheets that file something. Suggests fendles, and can create new ones. */
export function FendlePicker({ noteIds, countedKind, currentIds, newFendle, ...props }: Props) {
  const { partlyIds = [], multiple = false, chosen, onPick } = props
  const { data: ownFendles } = useFendleTree()
  const tree = useFileableFendles({ areNotes: noteIds !== null })
  const sharingOf = useFendleSharing()
  const countOf = useCounts(countedKind)
  const suggestions = useSuggestedFendles(noteIds, currentIds)
  const search = usePickerRows(tree, [...currentIds, ...partlyIds])
  const { query, isSearching } = search
  const newName = nameToCreate(ownFendles, query)

  /** The Return key selects the best search result. If nothing was found, it creates the fendle. */
  function take(): void {
    const found = fendleToTake(tree, query)
    if (found === null && newName) void newFendle.create(newName)
    else if (found !== null && !(multiple && chosen(found) === true)) onPick(found)
  }
  const choice = (id: FendleId) => ({
    sharing: noteIds && sharingOf(id),
    chosen: chosen(id),
    multiple,
    onPress: () => onPick(id),
  })

  const isWaiting = suggestions === null && !isSearching
  const hasSuggestions = !isSearching && suggestions !== null && suggestions.length > 0
  return (
    <FendleTreePicker
      title={props.title}
      action={props.action}
      search={isWaiting ? { ...search, rows: [] } : search}
      searchLabel="Search or create a fendle"
      onSubmit={take}
      rowProps={(id) => ({
        count: countOf(id),
        noun: countedKind && thingKinds[countedKind].wording.label.toLowerCase(),
        ...choice(id),
      })}
      above={
        hasSuggestions ? (
          <View>
            <SectionLabel label="Suggested" />
            {suggestions.map((suggestion) => (
              <SuggestedRow
                key={suggestion.id}
                suggestion={suggestion}
                {...choice(suggestion.id)}
              />
            ))}
            <SectionLabel label="All fendles" />
          </View>
        ) : undefined
      }
      empty={
        isWaiting ? undefined : (
          <NothingToPick isSearching={isSearching} areNotes={noteIds !== null} />
        )
      }
      // Creating a fendle doesn't clear the search, so that the person sees the new fendle with its checkmark.
      below={newName ? <CreateRow name={newName} fendle={newFendle} /> : undefined}
      testID="fendle-picker"
    >
      {props.children}
    </FendleTreePicker>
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

function NothingToPick({ isSearching, areNotes }: { isSearching: boolean; areNotes: boolean }) {
  const { secondary } = useTheme().color
  const { isFetched, isError, refetch } = useFendleTree()
  const hidesOthers = useOthersFendleCounts().size > 0 && !areNotes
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
  const nothing = isSearching
    ? 'No fendles match that.'
    : 'No fendles yet. Type a name to make the first one.'
  return (
    <AppText type="callout" color={secondary} style={styles.nothing}>
      {hidesOthers ? 'Only your own fendles can be chosen here.' : nothing}
    </AppText>
  )
}

const styles = StyleSheet.create({
  nothing: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})
