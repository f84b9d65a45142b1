import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { HarnessLanes, type HarnessSetup } from './HarnessLanes'
import { NoteInDesigns } from './NoteInDesigns'
import { SubFendlesInDesigns } from './SubFendlesInDesigns'
import { TimingSet } from './TimingSet'
import { useNoteCardSamples } from './useNoteCardSamples'

const MAX_NOTES = 200

/** Compares designs for note cards, using the notes of the open library. */
export function NoteCardsDevScreen() {
  const [setup, setSetup] = useState<HarnessSetup>({
    fendleId: null,
    variant: null,
    treatment: 'tile',
    timedBlocks: null,
  })
  const { fendleId, variant, treatment, timedBlocks } = setup
  const { data: samples, isFetched, isError, refetch } = useNoteCardSamples(fendleId, MAX_NOTES)
  const isTiming = timedBlocks !== null && samples.length > 0
  return (
    <ScreenFrame title="Note cards" back="/dev/gallery">
      <FrameList
        data={isTiming ? [] : samples}
        keyExtractor={({ note }) => note.id}
        renderRow={(sample) => (
          <NoteInDesigns
            sample={sample}
            variant={variant}
            blockStyle={{ treatment, map: 'dots' }}
          />
        )}
        extraData={setup}
        rowsAtOnce={4}
        head={
          <View style={styles.head}>
            <HarnessLanes setup={setup} onChange={setSetup} />
            {fendleId !== null && !isTiming && <SubFendlesInDesigns fendleId={fendleId} />}
          </View>
        }
        foot={
          <>
            {isTiming && (
              <TimingSet
                key={`${fendleId} ${timedBlocks}`}
                samples={samples}
                blocks={timedBlocks}
              />
            )}
            {isError && (
              <CouldNotRead glyph={NotesKindIcon} object="your notes" onRetry={refetch} />
            )}
            {isFetched && samples.length === 0 && (
              <EmptyState glyph={NotesKindIcon} headline="No notes here" />
            )}
          </>
        }
      />
    </ScreenFrame>
  )
}

const styles = StyleSheet.create({ head: { gap: space.s4, paddingBottom: space.s5 } })
