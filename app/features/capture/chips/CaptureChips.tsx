import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { useRead } from '@fendles/app/base/library/useRead'
import { useFendlesForNewNotes } from '@fendles/app/parts/fendles/fendleReads'
import { ChooseFendlesSheet } from '@fendles/app/parts/fendles/picker/ChooseFendlesSheet'
import { RepeatSheet } from '@fendles/app/parts/tasks/day/RepeatSheet'
import { taskDayWording } from '@fendles/app/parts/tasks/day/taskDayWording'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { thingNameRead } from '@fendles/client/reads/things/savedThings'
import type { DraftChoice } from '@fendles/client/writes/notes/unfinishedNote'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import { localDayOf } from '@fendles/core/tasks/taskDay'
import { count } from '@fendles/core/wording/count'
import { closeKeyboard } from '@fendles/design/keyboard/closeKeyboard'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { announce } from '@fendles/design/messages/announce'
import { continueWriting } from '@fendles/design/sheets/continueWriting'
import { layout, space } from '@fendles/design/tokens'
import { useState, useSyncExternalStore } from 'react'
import { StyleSheet } from 'react-native'
import { CaptureChip } from './CaptureChip'
import { readLineWhen } from './lineWhen'
import { noteLine } from './noteLine'
import { repeatChipLabel } from './repeatChipLabel'
import { useSharingOfFendles } from './useSharingOfFendles'

type Props = {
  draft: NoteDraft
  /** Returns the focus to the text after a choice. It would otherwise be on the chip, where Enter takes the choice back. */
  focusText(): void
}

/** Lets the person choose fendles for a new note, or make it a task for the day found in its text. */
export function CaptureChips({ draft, focusText }: Props) {
  const { choose } = draft
  const choice = useSyncExternalStore(draft.subscribe, draft.getChoice)
  const { thingIds, isTask } = choice
  const fendles = useFendlesForNewNotes(choice.fendleIds)
  const [fendle, ...others] = fendles
  const fendleIds = fendles.map(({ id }) => id)
  const sharing = useSharingOfFendles(fendleIds)
  const [sheet, setSheet] = useState<'fendle' | 'repeat' | null>(null)
  const zone = useActiveTimezone()
  const { text, writtenAt } = useNoteLine(draft)
  const now = new Date(writtenAt)
  const when = text === null ? null : readLineWhen(text, { now, zone, repeat: choice.repeat })
  const today = dayKeyInZone(useToday(zone), zone)
  // Past days aren't offered, unless the person has already made the note a task.
  const due = when && localDayOf(when.day, zone)
  const isOffered = due !== null && (isTask || (due.dueOn ?? '') >= today)
  const day = isOffered ? taskDayWording(due, today) : null
  const fendleLabel = others.length > 0 ? count(others.length + 1, 'fendle') : fendle?.name
  const repeat = when?.recurrence ?? null
  const repeatLabel = repeatChipLabel(repeat, when?.saysRepeat ?? false)

  const open = (next: 'fendle' | 'repeat') => {
    closeKeyboard()
    setSheet(next)
  }
  const pick = (part: Partial<DraftChoice>) => {
    setSheet(null)
    choose(part)
    continueWriting(focusText)
  }
  const remove = (part: Partial<DraftChoice>, name: string) => {
    choose(part)
    announce(`Removed ${name}`)
  }
  return (
    <>
      <SideStrip
        keyboardShouldPersistTaps="always"
        style={styles.lane}
        contentContainerStyle={styles.chips}
        testID="capture-chips"
      >
        {day && (
          <CaptureChip
            label={day}
            lit={isTask}
            spokenLabel={
              isTask ? `Save as a note, without the day, ${day}` : `Make it a task for ${day}`
            }
            isDay
            onPress={() => choose({ isTask: !isTask, repeat: undefined })}
            testID="capture-day"
          />
        )}
        <CaptureChip
          label={fendleLabel ?? 'Fendle'}
          lit={fendleLabel !== undefined}
          sharing={sharing}
          spokenLabel={
            fendleLabel
              ? `Remove the ${others.length > 0 ? '' : 'fendle '}${fendleLabel}`
              : 'Choose a fendle'
          }
          onPress={() => (fendleLabel ? remove({ fendleIds: [] }, fendleLabel) : open('fendle'))}
          testID="capture-fendle"
        />
        {thingIds.map((thingId) => (
          <ThingChip
            key={thingId}
            thingId={thingId}
            onRemove={(name) => remove({ thingIds: [] }, name)}
          />
        ))}
        {day && isTask && (
          <CaptureChip
            label={repeatLabel}
            lit={repeat !== null}
            spokenLabel={repeat ? `Stop repeating, ${repeatLabel}` : 'Choose a repeat'}
            onPress={() => (repeat ? remove({ repeat: null }, repeatLabel) : open('repeat'))}
            testID="capture-repeat"
          />
        )}
      </SideStrip>
      <ChooseFendlesSheet
        visible={sheet === 'fendle'}
        onClose={() => setSheet(null)}
        noteIds={[draft.noteId]}
        currentIds={fendleIds}
        onDone={(ids) => pick({ fendleIds: ids })}
      />
      <RepeatSheet
        visible={sheet === 'repeat'}
        rule={repeat}
        day={when?.day.dueOn ?? null}
        onClose={() => setSheet(null)}
        onPick={(rule) => pick({ repeat: rule })}
      />
    </>
  )
}

function ThingChip({ thingId, onRemove }: { thingId: ThingId; onRemove(name: string): void }) {
  const { data: things } = useRead(thingNameRead(thingId))
  const [thing] = things
  if (!thing) return null
  return (
    <CaptureChip
      label={thing.name}
      lit
      spokenLabel={`Remove the link to ${thing.name}`}
      onPress={() => onRemove(thing.name)}
      testID="capture-thing"
    />
  )
}

function useNoteLine(draft: NoteDraft) {
  const { doc } = draft
  const subscribe = (listener: () => void) => {
    doc.on('update', listener)
    return () => doc.off('update', listener)
  }
  return {
    text: useSyncExternalStore(subscribe, () => noteLine(draft)),
    writtenAt: useSyncExternalStore(subscribe, draft.getWrittenAt),
  }
}

const styles = StyleSheet.create({
  lane: { flexGrow: 0 },
  chips: {
    gap: space.s2,
    paddingTop: 12,
    paddingBottom: 4,
    paddingHorizontal: layout.gutter,
  },
})
