import type { FendleId } from '@fendles/core/ids/recordId'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { CheckIcon, DeleteIcon, UndoIcon } from '@fendles/design/glyphs/icons'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { openNote } from '../../../base/frame/navigation/openNote'
import { openThing } from '../../../base/frame/navigation/openThing'
import type { ListedKind } from '../../../base/frame/navigation/openThingList'
import { useClient } from '../../../base/library/useClient'
import { fendlePigment } from '../../../parts/fendles/fendlePigment'
import { isHeading } from '../../../parts/lists/arrangeRows'
import { ListPage } from '../../../parts/lists/ListPage'
import type { RowActions } from '../../../parts/lists/RowWithActions'
import { SelectableList } from '../../../parts/lists/selection/SelectableList'
import { deleteThingWithUndo, markThing } from '../../../parts/things/thingChanges'
import { WatchedWhenSheet } from '../page/film/WatchedWhenSheet'
import { NoThings } from './NoThings'
import { fendle } from './thingFields'
import type { ThingInList } from './thingInList'
import { thingLists } from './thingLists'
import { type ThingMark, thingMarks } from './thingMarks'
import { nameInList } from './thingWording'
import { useThingList } from './useThingList'

type Props = {
  kind: ListedKind
  /** Narrows the list, until the person widens it. */
  fendleId: FendleId | null
}

/** All things of a kind. */
export function ThingListScreen({ kind, fendleId }: Props) {
  const client = useClient()
  const theme = useTheme()
  const list = useThingList(kind, fendleId)
  const [watched, setWatched] = useState<ThingInList | null>(null)
  const { Thing, areTiles } = thingLists[kind]
  const { view, around, items, table, source } = list
  const [hadSome, setHadSome] = useState(false)
  // A link goes by itself, once it is read and turns out to be no article.
  if (!hadSome && source.data.some(({ isLink }) => !isLink)) setHadSome(true)
  const showsOneFendle = view.filters[fendle.id]?.length === 1

  function colourOf({ fendles: [first] }: ThingInList): string | null {
    const pigment = first && !showsOneFendle && fendlePigment(around.fendles, first.fendleId)
    return pigment ? fendleMark(theme, pigment.fill) : null
  }

  function open(thing: ThingInList): void {
    if (thing.isLink) openNote(thing.id)
    else openThing({ thingId: thing.id, kind })
  }

  function actionsOf(thing: ThingInList): RowActions | null {
    if (thing.isLink) return null
    const { id: thingId } = thing
    const name = nameInList(thing, kind)
    const marks = () =>
      thingMarks(thing).map((mark) => ({
        label: mark.label,
        glyph: mark.state === null ? UndoIcon : CheckIcon,
        onPress: () => setMark(mark),
      }))
    const remove = {
      label: 'Delete',
      glyph: DeleteIcon,
      destructive: true,
      onPress: () => void deleteThingWithUndo(client, { thingId, name }),
    }
    function setMark({ state, asksWhen }: ThingMark): void {
      if (asksWhen) setWatched(thing)
      else void markThing(client, { thingId, state })
    }
    return {
      label: name,
      menu: () => [marks(), [remove]],
      ...(!areTiles && { atLeft: marks()[0], atRight: remove }),
    }
  }

  function markWatched(at: Date): void {
    setWatched(null)
    if (watched && !watched.isLink) {
      void markThing(client, { thingId: watched.id, state: 'watched', at })
    }
  }

  return (
    <SelectableList
      rows={items.flatMap((item) =>
        isHeading(item) || item.isLink ? [] : { id: item.id, kind: 'thing', noun: table.noun },
      )}
    >
      <ListPage
        title={thingKinds[kind].wording.many}
        back="/"
        controls={<ListSelectionMenu />}
        list={list}
        areTiles={areTiles}
        renderRow={(thing) => (
          <Thing
            thing={thing}
            moment={around}
            sortedBy={view.sort.by}
            colour={colourOf(thing)}
            onPress={() => open(thing)}
          />
        )}
        actionsOf={actionsOf}
        nothing={<NoThings kind={kind} hadSome={hadSome} />}
        testID="thing-list"
      />
      <WatchedWhenSheet
        visible={watched !== null}
        onPick={markWatched}
        onClose={() => setWatched(null)}
      />
    </SelectableList>
  )
}
