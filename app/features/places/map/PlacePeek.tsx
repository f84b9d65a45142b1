import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { openThing } from '@fendles/app/base/frame/navigation/openThing'
import { useFendleMark } from '@fendles/app/parts/fendles/useFendleMark'
import { canOpenInMaps, openPlaceInMaps } from '@fendles/app/parts/places/openInMaps'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { useThing } from '@fendles/app/parts/things/useThing'
import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { monthName } from '@fendles/core/dates/dayWording'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { distanceLabel } from '@fendles/core/places/distance'
import { placeAddressPart } from '@fendles/core/places/placeWording'
import { count } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText, Button } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { FENDLE_SQUARE } from '@fendles/design/rows/denseRowLayout'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { MapEntry } from './mapEntry'

type Props = {
  entry: MapEntry
  /** The fendles by which the map is filtered. */
  picked: readonly string[]
}

/** Details of the selected pin. Its name is already in the panel's heading. */
export function PlacePeek({ entry, picked }: Props) {
  const place = {
    name: entry.name,
    lat: entry.at?.lat ?? null,
    lng: entry.at?.lng ?? null,
    formattedAddress: entry.address,
  }
  return (
    <View>
      {entry.kind === 'place' ? (
        <AboutPlace entry={entry} placeId={entry.id} />
      ) : (
        <PeekLine facts={[entry.address, awayWording(entry)]} />
      )}
      <FendleLine entry={entry} picked={picked} />
      <View style={styles.buttons}>
        <Button
          kind="secondary"
          label="Open"
          onPress={() =>
            entry.kind === 'place'
              ? openThing({ thingId: entry.id, kind: 'place' })
              : openNote(entry.id)
          }
          testID="peek-open"
        />
        {canOpenInMaps(place) && (
          <Button
            kind="tertiary"
            label="Open in Maps"
            onPress={() => openPlaceInMaps(place)}
            testID="peek-maps"
          />
        )}
      </View>
    </View>
  )
}

function AboutPlace({ entry, placeId }: { entry: MapEntry; placeId: ThingId }) {
  const { color } = useTheme()
  const { data: page } = useThing(placeId)
  const [note] = page?.notes ?? []
  return (
    <>
      <PeekLine
        facts={[
          placeAddressPart({ name: entry.name, formattedAddress: entry.address }),
          (page && visitWording(page.thing)) ?? awayWording(entry),
        ]}
      />
      {page && note && (
        <DenseRow
          title={displayTitleOf(note)}
          leading={<NotesKindIcon color={color.secondary} size={icon.mark} />}
          meta={page.notes.length > 1 ? count(page.notes.length, 'note') : undefined}
          onPress={() => openNote(note.noteId)}
          testID="peek-note"
        />
      )}
    </>
  )
}

function PeekLine({ facts }: { facts: readonly (string | null)[] }) {
  const { secondary } = useTheme().color
  const line = factLine(facts)
  if (!line) return null
  return (
    <AppText type="footnote" color={secondary} numberOfLines={2} style={styles.line}>
      {line}
    </AppText>
  )
}

/** The entry's fendle that matches the filter, otherwise the fendle that gives the pin its colour. */
function FendleLine({ entry: { fendles }, picked }: Props) {
  const { stone, secondary } = useTheme().color
  const { data: tree } = useEveryFendle()
  const markOf = useFendleMark()
  const isPicked = (id: FendleId) =>
    pathToFendle(tree.byId, id).some((above) => picked.includes(above.id))
  const fendle = tree.byId.get(fendles.find(isPicked) ?? fendles[0] ?? '')
  if (!fendle) return null
  return (
    <View style={styles.fendle}>
      <View style={[styles.square, { backgroundColor: markOf(fendle.id) ?? stone }]} />
      <AppText type="footnote" color={secondary} numberOfLines={1}>
        {fendle.name}
      </AppText>
    </View>
  )
}

/** For example "visited march 2024". */
function visitWording({ state, stateAt }: Pick<SavedThing, 'state' | 'stateAt'>): string | null {
  if (state !== 'visited') return null
  const month = stateAt?.slice(0, 7)
  return month ? `visited ${monthName(month).toLowerCase()} ${month.slice(0, 4)}` : 'visited'
}

function awayWording({ distance }: MapEntry): string | null {
  const words = distance === null ? '' : distanceLabel(distance)
  return words === '0 m' ? null : words
}

const styles = StyleSheet.create({
  fendle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingBottom: space.s1,
  },
  square: {
    width: FENDLE_SQUARE.size,
    height: FENDLE_SQUARE.size,
    borderRadius: FENDLE_SQUARE.radius,
  },
  line: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
  buttons: { flexDirection: 'row', gap: space.s2, padding: layout.gutter, paddingTop: space.s3 },
})
