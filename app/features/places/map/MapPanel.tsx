import { NothingMatches } from '@fendles/app/parts/lists/NothingMatches'
import type { List } from '@fendles/app/parts/lists/useList'
import { count, numberWording } from '@fendles/core/wording/count'
import { TextButton } from '@fendles/design/controls/TextButton'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useDeferredValue } from 'react'
import { StyleSheet, View } from 'react-native'
import { EntryRow } from './EntryRow'
import type { MapEntry } from './mapEntry'
import { PanelSheet } from './PanelSheet'
import { PlacePeek } from './PlacePeek'
import { FENDLE } from './placesTable'

/** The panel lists up to this many places and up to this many notes. A button leads to the full list. */
const MAX_ROWS = 40
/** Enough to fill the open panel. The other rows are drawn afterwards. */
const INITIAL_ROWS = 12

export type PanelContent =
  | { kind: 'nearby'; entries: readonly MapEntry[] }
  /** All entries, until the map has been loaded. */
  | { kind: 'all'; entries: readonly MapEntry[] }
  | { kind: 'peek'; entry: MapEntry }
  | { kind: 'stack'; entries: readonly MapEntry[] }
  | { kind: 'nothing' }
  | { kind: 'nothing_matches' }
  | { kind: 'unavailable' }

type Props = {
  content: PanelContent
  list: List<MapEntry>
  isOpen: boolean
  onOpen(isOpen: boolean): void
  onHeight(height: number): void
  colourOf(entry: MapEntry): string | null
  onPick(entry: MapEntry): void
  /** Returns to the entries in the visible part of the map. */
  onClose(): void
  onShowList(): void
  /** Asks the person to share their location. Null if they have already answered. */
  onLocate: (() => void) | null
}

/** The panel at the lower edge of the map. Lists what is in view, or shows the selected pins. */
export function MapPanel({ content, list, isOpen, onOpen, onHeight, onClose, ...context }: Props) {
  return (
    <PanelSheet
      line={headingOf(content)}
      isOpen={isOpen}
      onOpen={onOpen}
      onHeight={onHeight}
      onClose={content.kind === 'peek' || content.kind === 'stack' ? onClose : undefined}
    >
      {content.kind === 'peek' && (
        <PlacePeek entry={content.entry} picked={list.view.filters[FENDLE] ?? []} />
      )}
      {'entries' in content && <Entries entries={content.entries} {...context} />}
      {content.kind === 'nothing_matches' && <NothingMatches list={list} />}
    </PanelSheet>
  )
}

function headingOf(content: PanelContent): string {
  switch (content.kind) {
    case 'nearby':
      return content.entries.length === 0
        ? 'Nothing in this area'
        : `${entriesLine(content.entries)} in this area`
    case 'all':
      return entriesLine(content.entries)
    case 'peek':
      return content.entry.name
    case 'stack':
      return `${numberWording(content.entries.length)} pins in one spot`
    case 'nothing':
      return 'Nothing saved here yet'
    case 'nothing_matches':
      return 'Nothing matches'
    case 'unavailable':
      return 'Couldn’t read your places'
  }
}

type EntriesProps = Pick<Props, 'colourOf' | 'onPick' | 'onShowList' | 'onLocate'> & {
  entries: readonly MapEntry[]
}

function Entries({ entries, colourOf, onPick, onShowList, onLocate }: EntriesProps) {
  const { places, notes } = splitEntries(entries)
  const renderRow = (entry: MapEntry) => (
    <EntryRow key={entry.id} entry={entry} colour={colourOf(entry)} onPress={() => onPick(entry)} />
  )
  const isLong = Math.max(places.length, notes.length) > MAX_ROWS
  // Draw only some rows at first, because the map doesn't appear until the panel is drawn.
  const drawnRows = useDeferredValue(MAX_ROWS, INITIAL_ROWS)
  return (
    <>
      {places.slice(0, drawnRows).map(renderRow)}
      {notes.length > 0 && <SectionLabel label={`Notes · ${numberWording(notes.length)}`} />}
      {notes.slice(0, drawnRows).map(renderRow)}
      {(isLong || (onLocate && entries.length > 0)) && (
        <View style={styles.buttons}>
          {isLong && <TextButton inset={false} label="Show all in the list" onPress={onShowList} />}
          {onLocate && (
            <TextButton inset={false} label="Show how far away they are" onPress={onLocate} />
          )}
        </View>
      )}
    </>
  )
}

function entriesLine(entries: readonly MapEntry[]): string {
  const { places, notes } = splitEntries(entries)
  const parts = [
    ...(places.length > 0 ? [count(places.length, 'place')] : []),
    ...(notes.length > 0 ? [count(notes.length, 'note')] : []),
  ]
  return parts.join(' and ')
}

function splitEntries(entries: readonly MapEntry[]) {
  return {
    places: entries.filter(({ kind }) => kind === 'place'),
    notes: entries.filter(({ kind }) => kind === 'note'),
  }
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s4, padding: layout.gutter },
})
