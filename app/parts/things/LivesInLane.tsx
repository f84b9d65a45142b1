import { inTreeOrder } from '@fendles/client/reads/things/thingFendles'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { AppText } from '@fendles/design'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { grid } from '@fendles/design/grid'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { onPigment } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openNote } from '../../base/frame/navigation/openNote'
import { fendlePigment } from '../fendles/fendlePigment'
import { useEveryFendle } from '../sharing/everyFendle'
import { ThingFendlePicker } from './ThingFendlePicker'

export function LivesInLane({ page }: { page: ThingOnPage }) {
  const { color } = useTheme()
  const { data: tree } = useEveryFendle()
  const [isPicking, setIsPicking] = useState(false)
  const grey = { ground: color.well, ink: color.secondary }
  return (
    <View style={styles.lane}>
      <ChipLane testID="lives-in-lane">
        {inTreeOrder(page.fendles, tree).map(({ fendleId, fromNoteId }) => {
          const pigment = fendlePigment(tree, fendleId)
          const name = tree.byId.get(fendleId)?.name ?? ''
          const fromNote = page.notes.find(({ noteId }) => noteId === fromNoteId)
          const title = fromNote && displayTitleOf(fromNote)
          return (
            <View key={fendleId} style={styles.group}>
              <LaneChip
                label={name}
                spokenLabel={`On ${name} — open fendle`}
                paint={pigment ? { ground: pigment.fill, ink: onPigment.title } : grey}
                onPress={() => openFendle(fendleId)}
              />
              {fromNote && (
                <LaneChip
                  label={`from ${title}`}
                  spokenLabel={`From the note ${title} — open note`}
                  paint={grey}
                  onPress={() => openNote(fromNote.noteId)}
                />
              )}
            </View>
          )
        })}
        <LaneChip
          label="+"
          spokenLabel="Add to fendle"
          paint={{ ground: color.well, ink: color.ink }}
          onPress={() => setIsPicking(true)}
          testID="lives-in-add"
        />
      </ChipLane>
      <ThingFendlePicker page={page} visible={isPicking} onClose={() => setIsPicking(false)} />
    </View>
  )
}

type ChipProps = {
  label: string
  spokenLabel: string
  paint: { ground: string; ink: string }
  onPress(): void
  testID?: string
}

function LaneChip({ label, spokenLabel, paint, onPress, testID }: ChipProps) {
  return (
    <PlainPressable
      target="chip"
      onPress={onPress}
      aria-label={spokenLabel}
      testID={testID}
      style={[styles.chip, { backgroundColor: paint.ground }]}
    >
      <AppText type="caption" numberOfLines={1} color={paint.ink}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  lane: { marginTop: space.s4, paddingLeft: grid.margin },
  group: { flexDirection: 'row', gap: space.s1 },
  chip: {
    minHeight: size.chip,
    minWidth: size.chip,
    maxWidth: size.cardLarge,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    borderRadius: radius.pill,
  },
})
