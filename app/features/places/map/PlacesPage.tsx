import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useClient } from '@fendles/app/base/library/useClient'
import { isHeading } from '@fendles/app/parts/lists/arrangeRows'
import { ListPage } from '@fendles/app/parts/lists/ListPage'
import type { RowActions } from '@fendles/app/parts/lists/RowWithActions'
import { SelectableList } from '@fendles/app/parts/lists/selection/SelectableList'
import type { List } from '@fendles/app/parts/lists/useList'
import { deleteThingWithUndo, markThing } from '@fendles/app/parts/things/thingChanges'
import { EmptyState } from '@fendles/design'
import { DeleteIcon, PlacesKindIcon, UndoIcon } from '@fendles/design/glyphs/icons'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { Href } from 'expo-router'
import type { ReactNode } from 'react'
import { EntryRow } from './EntryRow'
import { entryColour } from './entryColour'
import type { MapEntry } from './mapEntry'

type Props = { back?: Href; list: List<MapEntry>; switcher: ReactNode }

/** The places as a list, including those without a position on the map. */
export function PlacesPage({ back, list, switcher }: Props) {
  const client = useClient()
  const theme = useTheme()
  const { items, context } = list

  function open(entry: MapEntry): void {
    if (entry.kind === 'note') openNote(entry.id)
    else openThing({ thingId: entry.id, kind: 'place' })
  }

  function actionsOf(entry: MapEntry): RowActions | null {
    if (entry.kind === 'note') return null
    const { id: thingId, name } = entry
    const isVisited = entry.state === 'visited'
    const mark = {
      label: isVisited ? 'Not visited' : 'Visited',
      glyph: isVisited ? UndoIcon : PlacesKindIcon,
      onPress: () => void markThing(client, { thingId, state: isVisited ? null : 'visited' }),
    }
    const remove = {
      label: 'Delete',
      glyph: DeleteIcon,
      destructive: true,
      onPress: () => void deleteThingWithUndo(client, { thingId, name }),
    }
    return { label: name, menu: () => [[mark], [remove]], atLeft: mark, atRight: remove }
  }

  return (
    <SelectableList
      rows={items.flatMap((item) =>
        isHeading(item) || item.kind === 'note'
          ? []
          : { id: item.id, kind: 'thing', noun: 'place' },
      )}
    >
      <ListPage
        title="Places"
        back={back}
        controls={
          <>
            <ListSelectionMenu />
            {switcher}
          </>
        }
        list={list}
        renderRow={(entry) => {
          const colour = entryColour(entry, context)
          return (
            <EntryRow
              entry={entry}
              colour={colour && fendleMark(theme, colour)}
              onPress={() => open(entry)}
            />
          )
        }}
        actionsOf={actionsOf}
        nothing={<NoPlaces />}
        testID="place-list"
      />
    </SelectableList>
  )
}

function NoPlaces() {
  return (
    <EmptyState
      glyph={PlacesKindIcon}
      headline="Nothing saved here yet"
      line="Look up a place on the map, and save it."
      testID="no-places"
    />
  )
}
